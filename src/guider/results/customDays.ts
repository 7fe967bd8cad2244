import type { Text } from '@/api'
import type { Period } from '@/lists'
import { pageAddress, storedFamily } from '@/platform'

/** Custom days; two empty texts mean all days. */
export interface ChosenRange {
  /** Their name, if they have one. */
  text?: string
  timeBegin: string
  timeEnd: string
}
export const orderPeriods: { name: Period; text: Text }[] = [
  { name: 'today', text: ['onToDay', '今日'] },
  { name: 'yesterday', text: ['yesterday', '昨日'] },
  { name: 'thisWeek', text: ['thisWeek', '本周'] },
  { name: 'thisMonth', text: ['thisMonth', '本月'] },
]

type Field = 'para' | 'seletParm'
/** The days chosen on the page for custom days, by the field for which it was opened. */
export const customDays = storedFamily<ChosenRange>('customDays:', { in: 'session', until: 'signOut' })
export const customQuery = (field: Field, chosen?: ChosenRange) =>
  pageAddress('/pages/guider/customQuery/customQuery', { [field]: chosen })
