import { rowsFrom } from '@/api'
import type { LinePage } from '@/bills/bill'
import type { BillLine } from '@/bills/lines'
import { FLOAT_CALC } from '@/common'
import type { PurchaseKind, SourceLineKey } from './kind'

/** A line of a purchase bill, with what is noted of it on the device. */
export interface PurchaseLine extends BillLine, Partial<Record<SourceLineKey, number>> {
  /** Which product of the bill it belongs to, counted from 1. */
  place?: number
  /** The pieces that its source still allows. */
  openQty?: number
  /** The unique codes that the line has. */
  productUniqueCode?: string[] | string | null
  /** The unique codes of scanned pieces, for the service. */
  productUniqueCodes?: string[]
}

interface PurchasePage extends LinePage {
  items: PurchaseLine[]
}

/** A SKU of a purchase bill, as the service gives it below its product. */
interface SkuRow {
  id: number
  skuId: number
  barCode: string
  colorName?: string
  sizeName?: string
  qty: number
  [field: string]: unknown
}

interface ProductRow {
  productId: number
  productCode: string
  productName: string
  lotMgt?: boolean
  isUnique?: boolean
  skuDtl: SkuRow[]
}

interface FoundLines {
  productDtl?: ProductRow[] | null
  orgTaxSettlementAmount?: number
  taxAmount?: number
  sum?: number
  qty?: number
  canInQty?: number
  canOutQty?: number
}
/** For an empty bill, some of these fields may be missing. */
export interface LinesAnswer {
  items?: FoundLines[] | null
  totalCount?: number | null
}

/** The sums of the whole bill. */
export interface Sums {
  amount: number
  tax: number
  /** How many pieces its source still allows, where it has one. */
  open?: number
}

export const sumsOf = (totals: FoundLines = {}): Sums => ({
  amount: Number(totals.orgTaxSettlementAmount ?? 0),
  tax: Number(totals.taxAmount ?? 0),
  open: totals.canInQty ?? totals.canOutQty,
})

/**
 * Converts products to the lines that every bill has. `skip` lines of `at` products come before them, since the service
 * counts products.
 */
export function pageOfLines(
  answer: LinesAnswer,
  { lines }: Pick<PurchaseKind, 'lines'>,
  skip: number,
  at: number,
  take = lines.pageSize,
): PurchasePage {
  const [foundLines] = rowsFrom(answer)
  const totalCount = answer.totalCount ?? 0
  const productDtl = foundLines?.productDtl ?? []
  const items = productDtl.flatMap(({ skuDtl, productId, productCode, productName, lotMgt, isUnique }, index) =>
    skuDtl.map((row) => ({
      ...row,
      productId,
      productCode,
      productName,
      lotMgt,
      uniqueMgt: isUnique,
      place: at + index + 1,
      barcode: row.barCode,
      skuCode: row.barCode,
      specValueName: [row.colorName, row.sizeName].filter(Boolean).join(' / '),
    })),
  ) as PurchaseLine[]
  const productCount = productDtl.length
  const loadedCount = lines.countsLines ? skip + items.length : at + productCount
  // Where lines are counted, more products may follow a full page: the service may count products after all.
  const mayExceedTotal = lines.countsLines && productCount >= take
  // There are more lines, but nobody knows how many.
  const isEnd = (loadedCount >= totalCount && !mayExceedTotal) || !items.length
  return { items, totalCount: skip + items.length + (isEnd ? 0 : 1), totalQty: Number(foundLines?.[lines.sum] ?? 0) }
}

/** A line's new quantity and its amount: that of the old one would give the goods another price. */
export function quantity({ settlementPrice, qty: qtyBefore }: BillLine, qty: number) {
  const price = Number(settlementPrice)
  return price && qty !== Number(qtyBefore) ? { qty, settlementAmount: FLOAT_CALC.multiply(price, qty) } : { qty }
}

/** A line without the fields that are only noted on the device. */
export function sentLine({
  barcode: _barcode,
  skuCode: _code,
  specValueName: _spec,
  originQty: _qty,
  originAmount: _amount,
  rowStatus: _status,
  place: _place,
  openQty: _open,
  uniqueCodes: _codes,
  lotMgt: _lot,
  uniqueMgt: _unique,
  productCode: _product,
  productName: _name,
  ...line
}: PurchaseLine) {
  return { ...line, isChange: true }
}
