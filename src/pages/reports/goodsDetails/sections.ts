import type { Text } from '@/api'
import { plainDay } from '@/common'
import type { ChosenDays } from '@/lists'
import { rptGetAll, utcBounds } from '@/reports/question'
import { columnsOf, type Figure, type ReportColumn } from '@/reports/shown'
import { asker, ownShopIdsAmong } from '@/reports/whose'

/** A row of the report: each section has fields of its own. */
export type Line = Record<string, string | number | null | undefined>

export interface GoodsQuestion {
  days: ChosenDays
  ouIds: number[]
  productId: number
  /** The place of the section in the table below. */
  section: number
  /** All warehouses together. */
  isMerged: boolean
}

interface Part {
  returnType: number | string
  ofToday?: boolean
}
interface Section {
  text: Text
  /** The number that identifies the section in requests. */
  type: number
  /** Purchases and buyers are only for head office. */
  ofOffice?: boolean
  /** The requests of a section, which go out all at once. */
  parts: Record<string, Part>
}

export const sections: Section[] = [
  { text: ['purchase', '采购'], type: 1, ofOffice: true, parts: { sums: { returnType: 1 }, lines: { returnType: 2 } } },
  {
    text: ['Retail', '零售'],
    type: 2,
    parts: {
      today: { returnType: 1, ofToday: true },
      linesOfToday: { returnType: 2, ofToday: true },
      lines: { returnType: 2 },
      days: { returnType: 3 },
    },
  },
  { text: ['Inventory', '库存'], type: 3, parts: { lines: { returnType: '1' } } },
  {
    text: ['WholesaleSale', '批销'],
    type: 4,
    ofOffice: true,
    parts: { sums: { returnType: 1 }, lines: { returnType: 2 } },
  },
]
export const isOfOffice = () => !asker().isStore && !asker().isCustomer

/** The rows of each part of a section. */
export async function askSection(
  { days, ouIds, productId, section, isMerged }: GoodsQuestion,
  signal: AbortSignal,
): Promise<Record<string, Line[]>> {
  const { type, parts } = sections[section]
  const shopCondition = type === 2 && !isOfOffice() ? { shop_id: await ownShopIdsAmong([]) } : {}
  const rows = await Promise.all(
    Object.entries(parts).map(async ([name, { returnType, ofToday }]) => {
      const [bill_date_start, bill_date_end] = utcBounds(ofToday ? 'today' : days)
      const queryCondition = {
        // It is assumed that the report accepts several organisations. If it doesn't, these figures are lower than those of
        // the tapped row.
        ou_id: ouIds,
        bill_date_start,
        bill_date_end,
        product_id: productId,
        area_id: '',
        type,
        sumstock: isMerged ? 1 : 2,
        pagination: 2,
        ...shopCondition,
      }
      return [
        name,
        await rptGetAll<Line>(
          { apiCode: 'appproductdetails', queryCondition, skipCount: 0, maxResultCount: 10 },
          { signal, asIs: { return_type: returnType } },
        ),
      ] as const
    }),
  )
  return Object.fromEntries(rows)
}

const { word, money, count } = columnsOf<Line>()
const [colour, size] = [word('color', 'Colour', '颜色'), word('size', 'goodsSize', '尺码')]
const sales = [
  colour,
  size,
  count('qty', 'Qty', '数量'),
  money('actual_payamount', 'Payamount', '金额'),
  count('bill_count', 'billCount2', '单数'),
]
export const columns: Record<
  'purchase' | 'sales' | 'salesWithStock' | 'days' | 'stock' | 'wholesale',
  ReportColumn<Line>[]
> = {
  purchase: [
    colour,
    size,
    count('cg_qty', 'PurchaseQuantity', '采购数量'),
    count('dh_qty', 'arrivalQty', '到货数量'),
    count('rk_qty', 'inQtyInv', '入库数量'),
    count('th_qty', 'returnedQty', '退库数量'),
  ],
  sales,
  salesWithStock: [...sales, count('inv_qty', 'inventoryQuantity', '库存数量')],
  days: [
    { ...word('bill_date', 'date', '日期'), value: ({ bill_date }) => plainDay(bill_date as string) },
    count('qty', 'Qty', '数量'),
    money('amount', 'Payamount', '金额'),
    count('counts', 'billCount2', '单数'),
    money('retail_amount', 'retailAmounts', '零售金额'),
    count('pj_discount', 'AverageDiscount', '平均折扣'),
  ],
  stock: [
    size,
    count('ky_inv_qty', 'availableQty', '可用库存'),
    count('act_inv_qty', 'nowQty', '实际库存'),
    count('min_qty', 'minQty', '库存下限'),
    count('max_qty', 'maxQty', '库存上限'),
  ],
  wholesale: [size, count('qty', 'Qty', '数量'), money('amount', 'Payamount', '金额')],
}

type Row = [field: string, text: Text, form?: Figure['form']]
const [amount, qty, counts, discount]: Row[] = [
  ['amount', ['Payamount', '金额'], 'money'],
  ['qty', ['SalesVolume', '销量']],
  ['counts', ['billCount2', '单数']],
  ['pj_discount', ['AverageDiscount', '平均折扣']],
]
/** The figures above the lines, from one record. */
export const figures: Record<'purchase' | 'today' | 'period' | 'stock' | 'wholesale', Row[]> = {
  purchase: [
    ['cg_qty', ['PurchaseQuantity', '采购数量']],
    ['dh_qty', ['arrivalQty', '到货数量']],
    ['rk_qty', ['inQtyInv', '入库数量']],
    ['th_qty', ['returnedQty', '退库数量']],
  ],
  today: [amount, qty, counts, ['kc_qty', ['inventoryQuantity', '库存数量']], discount],
  period: [amount, qty, counts],
  stock: [
    ['available', ['availableQty', '可用库存']],
    ['short', ['shortageQty', '缺货数量']],
  ],
  wholesale: [
    amount,
    qty,
    ['kh_count', ['customerCount', '客户数']],
    ['retail_amount', ['retailAmounts', '零售金额'], 'money'],
    discount,
  ],
}
