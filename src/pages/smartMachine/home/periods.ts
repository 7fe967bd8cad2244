import { GetDateTime, serverTime } from '@/common'

export interface Period {
  startDate: string
  endDate: string
  /** 0 asks by the hour, 1 by the day. */
  dateType: 0 | 1
}
const text = (date: Date) => GetDateTime(date, 'date')

/** Today, yesterday, this month to its last day, last month. */
export function periodOf(index: 0 | 1 | 2 | 3, now = serverTime()): Period {
  const [year, month, day] = [now.getFullYear(), now.getMonth(), now.getDate()]
  const [first, last] = [
    [new Date(year, month, day), new Date(year, month, day)],
    [new Date(year, month, day - 1), new Date(year, month, day - 1)],
    [new Date(year, month, 1), new Date(year, month + 1, 0)],
    [new Date(year, month - 1, 1), new Date(year, month, 0)],
  ][index]
  return { startDate: text(first), endDate: text(last), dateType: index < 2 ? 0 : 1 }
}
/** A custom period is shown by the day, even if it is a single day. */
export const customPeriod = (first: Date, last: Date): Period => ({
  startDate: text(first),
  endDate: text(last),
  dateType: 1,
})
