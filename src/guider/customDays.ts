import type { Text } from '@/api'
import type { Period } from '@/lists'
import { pageAddress, storedFamily } from '@/platform'

/** Days of the guide's own; two empty texts are all days. */
export interface ChosenRange {
  /** How they are called, where they have a name. */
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
/** What the page for such days answers, under the field that it was opened with. */
export const customDays = storedFamily<ChosenRange>('customDays:', { in: 'session', until: 'signOut' })
export const customQuery = (field: Field, chosen?: ChosenRange) =>
  pageAddress('/pages/guider/customQuery/customQuery', { [field]: chosen })
