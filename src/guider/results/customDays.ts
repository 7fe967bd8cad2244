import type { Text, Translate } from '@/api'
import type { Period } from '@/lists'
import { pageAddress, storedFamily } from '@/platform'
import { untilToday } from './periods'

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

const periodOf = ({ text }: ChosenRange) => orderPeriods.find((period) => period.text[1] === text)
/** The first and last moment of the chosen days. Those of a named period depend on today's date. */
export function boundsOf(range: ChosenRange): [timeBegin: string, timeEnd: string] {
  const period = periodOf(range)
  return period ? untilToday(period.name) : [range.timeBegin, range.timeEnd]
}
export function rangeText(range: ChosenRange, t: Translate) {
  const period = periodOf(range)
  return period ? t(...period.text) : range.text
}

type Field = 'para' | 'seletParm'
/** The days chosen on the page for custom days, by the field for which it was opened. */
export const customDays = storedFamily<ChosenRange>('customDays:', { in: 'session', until: 'signOut' })
export const customQuery = (field: Field, chosen?: ChosenRange) =>
  pageAddress('/pages/guider/customQuery/customQuery', { [field]: chosen })
