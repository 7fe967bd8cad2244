import type { Translate } from '@/api'
import { rptGetAll } from '@/reports/question'
import type { ReportColumn } from '@/reports/shown'
import { placeConditions, lock, type StockPlace } from './useStockPlace'

export interface AgeQuestion extends StockPlace {
  /** 1 lists goods with their warehouses, 2 warehouses with their goods. */
  mode: number
  /** Into how many ranges of age the stock is split, and how many days each range has. */
  count: number
  width: number
}
export interface AgeRow {
  barcode: string
  ou_name: string
  stock_name: string
  qty: number
  /** The number of all rows in the answer. */
  num?: number
  [range: `qty${string}`]: number
}

/** The service has fields for ten ranges. With more ranges, older stock would be missing. */
export const mostRanges = 10
const letters = 'abcdefghij'

export const ageColumns = (
  { count, width }: Pick<AgeQuestion, 'count' | 'width'>,
  t: Translate,
): ReportColumn<AgeRow>[] =>
  [...letters.slice(0, count)].map((letter, index) => {
    const first = width * index + 1
    const text =
      index === count - 1 ? first + t('PFC-Above', '以上') : `${first}~${width * (index + 1)}${t('Days2', '天')}`
    return { key: `qty${letter}`, text: ['', text], form: 'number' }
  })

export async function askAges(
  { mode, count, width, ...place }: AgeQuestion,
  { skip, take, signal }: { skip: number; take: number; signal: AbortSignal },
) {
  if (!place.stockIds.length) return { items: [], totalCount: 0 }
  const items = await rptGetAll<AgeRow>(
    {
      apiCode: 'WarehouseAgeanalysis',
      queryCondition: { ...placeConditions(place), tj_type: mode, count, mz_count: width },
      skipCount: skip,
      maxResultCount: take,
    },
    { signal, lock },
  )
  return { items, totalCount: Number(items[0]?.num ?? 0) }
}
