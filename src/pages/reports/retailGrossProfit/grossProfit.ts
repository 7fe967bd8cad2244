import type { Text, Translate } from '@/api'
import { FLOAT_CALC, readDate, serverTime, spanText } from '@/common'
import { daysOf, wholeDays, type ChosenDays } from '@/lists'
import type { BiQuestion } from '@/reports/bi'
import { rptGetAll, utcBounds } from '@/reports/question'
import type { SearchFields } from '@/reports/search'
import { columnsOf, type ReportColumn } from '@/reports/shown'
import { ownShopIdsAmong } from '@/reports/whose'

export interface ProfitRow {
  date?: string
  product_id?: number
  product_name?: string
  brand_id?: number
  brand_name?: string
  category_id?: number
  category_name?: string
  shop_id?: number
  shop_name?: string
  notax_amount: number
  cost_amount: number
  ml_amount: number
  mll: number
}

/** The filters of the search page. */
export const noFilters = {
  shopIds: [] as number[],
  shopName: '',
  categoryIds: [] as number[],
  categoryName: '',
  brandIds: [] as number[],
  brandName: '',
  productIds: [] as number[],
  productIdName: '',
} satisfies Partial<SearchFields>

type Filters = typeof noFilters
export type Split = 'date' | 'goods' | 'brand' | 'category' | 'both' | 'shop'
export interface ProfitQuestion extends BiQuestion {
  split: Split
  /** A row for each month, not for each day. */
  byMonth: boolean
  /** The rows belong to a date that was tapped. */
  isOfDate: boolean
  filters: Filters
  /** The filters of the tapped rows. They take precedence over the user's filters. */
  drilled: Partial<Filters>
}
/** All filters in force. */
export const filtersOf = ({ filters, drilled }: Pick<ProfitQuestion, 'filters' | 'drilled'>) => ({
  ...filters,
  ...drilled,
})
/** The names of everything that the rows belong to. */
export const nameOf = ({ isOfDate, days, drilled }: ProfitQuestion, t: Translate) =>
  [
    isOfDate && spanText(daysOf(days, serverTime())),
    drilled.shopName,
    drilled.brandName && `${t('Brand', '品牌')} ${drilled.brandName}`,
    drilled.categoryName && `${t('ClassHeading', '类目')} ${drilled.categoryName}`,
  ]
    .filter(Boolean)
    .join(' · ')

const { word } = columnsOf<ProfitRow>()
const [goods, brand, category] = [
  word('product_name', 'goods', '商品'),
  word('brand_name', 'Brand', '品牌'),
  word('category_name', 'ClassHeading', '类目'),
]
/** The splits of the report: the number of each, its columns, and whether it can be chosen by hand. */
export const splits: Record<Split, { type: number; columns: ReportColumn<ProfitRow>[]; text?: Text }> = {
  date: { type: 1, text: ['byDate', '按日期'], columns: [word('date', 'date', '日期')] },
  brand: { type: 3, text: ['BuildByBrand', '按品牌'], columns: [brand] },
  category: { type: 4, text: ['BuildByCategory', '按类目'], columns: [category] },
  both: { type: 5, text: ['ByBrandAndCategory', '按品牌+类目'], columns: [brand, category] },
  goods: { type: 2, text: ['Bycommodity', '按商品'], columns: [goods] },
  shop: { type: 6, columns: [word('shop_name', 'Shop', '店铺')] },
}
const isLoss = ({ ml_amount }: ProfitRow) => ml_amount < 0
export const figureColumns: ReportColumn<ProfitRow>[] = [
  { key: 'notax_amount', text: ['income', '收入'], form: 'money' },
  { key: 'cost_amount', text: ['cost', '成本'], form: 'money' },
  { key: 'ml_amount', text: ['GrossProfit1', '毛利'], form: 'money', isWorse: isLoss },
  { key: 'mll', text: ['GrossProfitMargin', '毛利率'], form: 'percent' },
]

const [all, many] = [999_999, 200]
/** All rows come in one answer. */
export async function askProfit(
  { days, ouIds, split, byMonth, ...question }: ProfitQuestion,
  { signal }: { signal: AbortSignal },
) {
  const filters = filtersOf(question)
  const [bill_date_start, bill_date_end] = utcBounds(days)
  const queryCondition = {
    qty_type: 1,
    cost_type: 1,
    bill_date_start,
    bill_date_end,
    ou_id: ouIds,
    // The report has no condition for a customer, so the request names the customer's shops.
    shop_id: await ownShopIdsAmong(filters.shopIds),
    brand_id: filters.brandIds,
    category_id: filters.categoryIds,
    product_id: filters.productIds,
    time_type: byMonth ? 1 : 2,
    show_type: splits[split].type,
  }
  const items = await rptGetAll<ProfitRow>(
    { apiCode: 'retail_gros_profit_analysis', queryCondition, skipCount: 0, maxResultCount: all },
    { signal, long: true },
  )
  // Thousands of rows are read in one task and drawn in the next, so that a tap needn't wait for both.
  if (items.length > many) await new Promise((resolve) => setTimeout(resolve))
  return { items, totalCount: items.length }
}

/** Amounts have up to four decimals. They are added as whole numbers, which is exact, and fast for any number of goods. */
const unit = 10_000
/** The total of the rows. Without income the margin is 0. */
export function totalsOf(rows: readonly ProfitRow[]) {
  const toUnits = (amount: number | null) => Math.round((amount ?? 0) * unit)
  const sums = { income: 0, cost: 0, profit: 0 }
  for (const { notax_amount, cost_amount, ml_amount } of rows) {
    sums.income += toUnits(notax_amount)
    sums.cost += toUnits(cost_amount)
    sums.profit += toUnits(ml_amount)
  }
  const [income, cost, profit] = [sums.income / unit, sums.cost / unit, sums.profit / unit]
  return { income, cost, profit, margin: income ? FLOAT_CALC.multiply(FLOAT_CALC.divide(profit, income), 100) : 0 }
}

/** The date of a row. For a month, only its days within the period count, so that its shops add up to the row. */
export function daysOfRow(date: string, days: ChosenDays, byMonth: boolean): ChosenDays {
  if (!byMonth) return wholeDays(readDate(date), readDate(date))
  const firstOfMonth = readDate(`${date.slice(0, 7)}-01`)
  const lastOfMonth = new Date(firstOfMonth.getFullYear(), firstOfMonth.getMonth() + 1, 0)
  const [from, until] = daysOf(days, serverTime())
  return wholeDays(firstOfMonth < from ? from : firstOfMonth, lastOfMonth > until ? until : lastOfMonth)
}

/** The query for the rows below a row: for a date its shops, for others the goods. Goods have a record instead. */
export function below(row: ProfitRow, { split, days, byMonth, drilled }: ProfitQuestion): Partial<ProfitQuestion> {
  if (split === 'date') return { split: 'shop', days: daysOfRow(row.date!, days, byMonth), isOfDate: true }
  const shop = { shopIds: [row.shop_id!], shopName: row.shop_name }
  const brand = { brandIds: [row.brand_id!], brandName: row.brand_name }
  const category = { categoryIds: [row.category_id!], categoryName: row.category_name }
  const rowFilters = { shop, brand, category, both: { ...brand, ...category }, goods: {} }[split]
  return { split: 'goods', drilled: { ...drilled, ...rowFilters } }
}
