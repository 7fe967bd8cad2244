import { serverTime } from './clock'
import { dateText, readDate, type DateValue } from './dateText'
import { GetDateTime as withHyphens, type DateForm } from './dateTimeHelper'

/** The back end writes the years 1 and 3000 for "never" and "forever". */
export function isPlaceholder(value: DateValue | null) {
  if (typeof value === 'number' || !value) return false
  return /^(0001|3000)\b/.test(String(value)) || [1, 3000].includes(readDate(value).getFullYear())
}

/** A date for the screen: "2024/03/05 09:03:07", or less of it by its form. */
export function GetDateTime(value: DateValue | null = serverTime(), form: DateForm = 'dateTime'): string {
  return isPlaceholder(value) ? '' : withHyphens(value, form).replace(/-/g, '/')
}

const day = 86_400_000

/** The time this many days from now; "begin" and "end" move it to the start or end of that day. */
export function GET_DAY(days: number, mode: 'normal' | 'begin' | 'end' = 'normal'): Date {
  const date = new Date(serverTime().getTime() + days * day)
  if (mode === 'begin') date.setHours(0, 0, 0, 0)
  if (mode === 'end') date.setHours(23, 59, 59, 999)
  return date
}

/** Whether a text, and no number, can be read as a date. */
export const IS_DATE_FORMAT = (value: unknown): boolean =>
  Number.isNaN(Number(value)) && !Number.isNaN(readDate(value as string).getTime())

/** "2024.03.05"; today for an empty value. */
export const utcTime = (value: DateValue | null | undefined) => dateText(value || serverTime(), 'Y.m.d')
export const getMonthDay = (value: DateValue | null | undefined, separator = '-') => dateText(value, `m${separator}d`)
export const formatDate = (value: DateValue | null | undefined, separator = '/') =>
  dateText(value, `Y${separator}m${separator}d`)
export const formatTime = (value: DateValue | null | undefined, separator = '/') =>
  dateText(value, `Y${separator}m${separator}d H:i:s`)
export const getTime = (value: DateValue | null | undefined) => dateText(value, 'Y-m-d H:i')
export const convertUTCTimeToLocalTime = (value: DateValue | null | undefined) => (value ? getTime(value) : '-')

export const GET_CURRENT_DATE = () => getTime(serverTime())
export const getBeginningDate = () => dateText(serverTime(), 'Y/m/01')
/** Tomorrow: "2024-03-06". */
export const speacialAddTime = () => dateText(GET_DAY(1), 'Y-m-d')

/** Moves the given date itself to the Monday of its week: "2024/3/4". */
export function getFirstDayOfWeek(date: Date): string {
  date.setDate(date.getDate() - ((date.getDay() + 6) % 7))
  return dateText(date, 'Y/n/j')
}
