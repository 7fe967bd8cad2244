import type { LinePage } from '@/bills/bill'
import type { BillLine } from '@/bills/lines'
import type { ScanRow, AddedGoods } from '@/bills/questions'
import { FLOAT_CALC } from '@/common'

/** A line of an order that a shop plans with. */
export interface PlannedLine extends BillLine {
  orderId?: number
  /** The specification, as the service of each kind calls it. */
  specification?: string
  specgroupName?: string
  colorName?: string
  sizeName?: string
  /** The line is to be saved. */
  isChange?: boolean
}

/** Goods as the add-detail or the scan page hands them over. */
export type GoodsRow = (AddedGoods | ScanRow) & { specName?: string; saleDate?: string; ouSaleDate?: string }

/** The specifications of a SKU: goods typed in have them in parts, scanned ones in one text. */
export function specsOf({ spec1, spec2, spec3, specName }: GoodsRow): string[] {
  const parts = spec1 ? [spec1, spec2, spec3] : (specName ?? '').split(/[,，/]/)
  return parts.map((part) => String(part ?? '').trim()).filter(Boolean)
}

const sum = (lines: BillLine[], field: 'qty' | 'amount') =>
  lines.reduce((total, line) => FLOAT_CALC.add(total, Number(line[field] || 0)), 0)

/** The service gives all lines at once, and spells barcodes and specifications in its own way. */
export function linePage(
  lines: PlannedLine[],
  skip: number,
  specField: 'specification' | 'specgroupName' | 'spec',
): LinePage {
  const items = lines.map((line) => ({
    ...line,
    barcode: String(line.barCode ?? ''),
    specValueName: line[specField],
  }))
  return {
    items: items.slice(skip),
    totalCount: lines.length,
    totalQty: sum(lines, 'qty'),
    totalAmount: sum(lines, 'amount'),
  }
}

/** A line as the service keeps it, without what only the device notes on it. */
export function sentLine({
  barcode: _barcode,
  specValueName: _spec,
  originQty: _qty,
  originAmount: _amount,
  rowStatus,
  ...line
}: BillLine) {
  return { ...line, ...(rowStatus === 'upd' && { rowStatus }) }
}
