import { serverTime } from './clock'
import { dateText, readDate, type DateValue } from './dateText'
import { GET_DAY } from './dates'

/** A moment, or the first or last second of its local day. */
type Bound = 'start' | 'end'

/** A moment as the back end expects it: "2024-03-04T16:00:00.000Z". Empty for an empty value. */
export function GetUTCDateStr(value: DateValue | null | undefined, bound?: Bound): string {
  if (!value) return ''
  const date = readDate(value)
  if (bound === 'start') date.setHours(0, 0, 0)
  if (bound === 'end') date.setHours(23, 59, 59)
  return dateText(date, 'Y-m-dTH:i:s.000Z', 'UTC')
}

/** Now, in the form in which reviews and bills are dated: "2024/03/04T16:00:00.000Z". */
export const slashedNow = () => dateText(serverTime(), 'Y/m/dTH:i:s.000Z', 'UTC')

/** The same as `GetUTCDateStr` for the day this many calendar days from today. */
export function GetUTCDateDayN(days = 0, bound?: Bound): string {
  const date = serverTime()
  date.setDate(date.getDate() + days)
  return GetUTCDateStr(date, bound)
}

export const getUTCStart = (days: number) => GetUTCDateDayN(days, 'start')
/** Counts in steps of 24 hours, where getUTCStart counts calendar days. */
export const getUTCEnd = (days: number) => GetUTCDateStr(GET_DAY(days), 'end')

export const isUtcDate = (text: string) => /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\dZ$/.test(text)
