import type { Text } from '@/api'
import { columnsOf, type ReportColumn } from '@/reports/shown'

export interface ShopRow {
  shopId: number
  shopName: string
  areaId?: number
  performanceIndex?: number
  completionRateIndex?: number
  completionRate?: number
  actualPayamount?: number
  typeSaleNums?: { dimension: number; shopCount: number }[]
}
export type Kind = 'both' | 'sales' | 'rate'

const { word, money, count, percent } = columnsOf<ShopRow>()
const name = { ...word('shopName', 'Shop', '店铺'), frozen: true }
const [salesPlace, ratePlace] = [
  count('performanceIndex', 'salesRanking', '销售排行'),
  count('completionRateIndex', 'Completionrateranking1', '完成率排名'),
]
const [rate, sales] = [
  percent('completionRate', 'targetRate', '完成率'),
  money('actualPayamount', 'payamount2', '销售额'),
]

/** The ways to compare the shops. */
export const kinds: { value: Kind; text: Text; columns: ReportColumn<ShopRow>[] }[] = [
  { value: 'both', text: ['overall', '综合'], columns: [salesPlace, ratePlace, name, rate, sales] },
  { value: 'sales', text: ['salesRanking', '销售排行'], columns: [name, salesPlace, sales] },
  { value: 'rate', text: ['Completionrateranking1', '完成率排名'], columns: [name, ratePlace, rate] },
]

/** The filters by their numbers, and the kinds that offer each. */
export const filters: { id: number; text: Text; kinds: Kind[] }[] = [
  { id: 1, text: ['allStores', '全部店铺'], kinds: ['both', 'sales', 'rate'] },
  { id: 2, text: ['GoalCompleted', '已完成目标'], kinds: ['both', 'rate'] },
  { id: 3, text: ['Yearonyearincrease', '同比上升'], kinds: ['both'] },
  { id: 4, text: ['Monthonmonthincrease', '环比上升'], kinds: ['both', 'sales'] },
  { id: 5, text: ['Unfinishedgoals', '未完成目标'], kinds: ['both', 'rate'] },
  { id: 6, text: ['Yearonyeardecrease', '同比下降'], kinds: ['both'] },
  { id: 7, text: ['Monthonmonthdecrease', '环比下降'], kinds: ['both', 'sales'] },
]
