import { call, config } from '@/api'
import { FLOAT_CALC, keepTwoDecimalFull } from '@/common'
import { columnsOf, type ReportColumn } from '@/reports/shown'

export interface MarginRow {
  actualPayamount: number
  costPrice: number
  billYear?: number
  billMonth?: number
  shopId?: number
  shopName?: string
  propertyValueName?: string
  brandName?: string
  cardType?: string
  seriesId?: number
  seriesName?: string
}
/** 0 asks for all shops, or for all series. */
export interface MarginQuestion {
  cost_type: 'shop' | 'kind' | 'brand'
  ou_id: number
  bill_year?: number
  bill_month?: number
  shop_id?: number
  series_id?: number
}

/** The report's service has an address of its own, which only the settings know. */
export const marginAddress = () => config().base.grossMarginIp as `http${string}` | undefined
export async function askMargin(
  { bill_year, bill_month, shop_id, series_id, ...question }: MarginQuestion,
  signal: AbortSignal,
) {
  const body = {
    ...question,
    bill_year: bill_year ?? '',
    bill_month: bill_month ?? '',
    shop_id: shop_id || '',
    series_id: series_id || '',
  }
  return (
    (await call.post<{ data?: MarginRow[] | null }>(marginAddress()!, '', body, { signal, unwrap: 'body' })).data ?? []
  )
}

export function sumOf(rows: MarginRow[]) {
  const sum = (field: 'actualPayamount' | 'costPrice') =>
    rows.reduce((total, row) => FLOAT_CALC.add(total, row[field]), 0)
  return { actualPayamount: sum('actualPayamount'), costPrice: sum('costPrice') }
}
/** In percent. Where nothing was sold it is 0. */
export function marginOf(
  { actualPayamount: sales, costPrice: cost }: Pick<MarginRow, 'actualPayamount' | 'costPrice'>,
  digits = 2,
) {
  return sales ? Math.round(((sales - cost) / sales) * 100 * 10 ** digits) / 10 ** digits : 0
}
export const inTenThousands = (amount: number) => Number(keepTwoDecimalFull(amount))

export interface Month {
  year: number
  month: number
  label: string
  sales: number
  margin: number
}
/** The months of which there are rows, one after the other. */
export function monthsOf(rows: MarginRow[]): Month[] {
  const numbers = [...new Set(rows.map(({ billYear, billMonth }) => billYear! * 12 + billMonth! - 1))].sort(
    (one, other) => one - other,
  )
  return numbers.map((number) => {
    const [year, month] = [Math.floor(number / 12), (number % 12) + 1]
    const sums = sumOf(rows.filter(({ billYear, billMonth }) => billYear === year && billMonth === month))
    return {
      year,
      month,
      label: `${year}-${month}`,
      sales: Math.round(inTenThousands(sums.actualPayamount)),
      margin: marginOf(sums, 1),
    }
  })
}

/** In the chain's order of card types; rows of any other type come first. */
const cardTypes = ['A', 'B', 'C', 'D']
export const inOrder = (rows: MarginRow[]) =>
  [...rows].sort((one, other) => cardTypes.indexOf(one.cardType ?? '') - cardTypes.indexOf(other.cardType ?? ''))

const { word, money } = columnsOf<MarginRow>()
const figures = (name: ReportColumn<MarginRow>): ReportColumn<MarginRow>[] => [
  name,
  money('actualPayamount', 'payamount2', '销售额'),
  {
    key: 'margin',
    text: ['GrossProfitMargin', '毛利率'],
    form: 'percent2',
    value: (row) => marginOf(row),
    isWorse: ({ actualPayamount, costPrice }) => actualPayamount < costPrice,
  },
  money('costPrice', 'cost', '成本'),
]
export const kindColumns = figures(word('propertyValueName', 'goodsKind', '品类'))
export const brandColumns = figures({ ...word('brandName', 'Brand', '品牌'), below: ({ seriesName }) => seriesName })
