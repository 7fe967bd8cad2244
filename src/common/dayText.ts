import { serverTime } from './clock'
import { isPlaceholder } from './dates'
import { dateText, readDate, type DateValue } from './dateText'

type Shown = DateValue | null | undefined

/** Whether there is a date at all: the back end writes the years 1 and 3000 for none. */
export const isKnownDate = (value: Shown): value is DateValue =>
  value !== '' && value != null && !isPlaceholder(value) && !Number.isNaN(readDate(value).getTime())
const isOfThisYear = (value: DateValue) => readDate(value).getFullYear() === serverTime().getFullYear()
const written = (value: Shown, rest: string) =>
  isKnownDate(value) ? dateText(value, isOfThisYear(value) ? rest : `Y-${rest}`) : '-'

/** A day as users read it: "12-24", and "2025-12-24" in another year. One that isn't known is "-". */
export const dayText = (value: Shown) => written(value, 'm-d')

/** The same to the minute: "12-24 14:05". */
export const momentText = (value: Shown) => written(value, 'm-d H:i')

/** A day as services and date fields keep it: "2026-12-24", and nothing for one that isn't known. */
export const plainDay = (value: Shown) => (isKnownDate(value) ? dateText(value, 'Y-m-d') : '')

/** For pages that always name all of a date: "2026/12/24". */
export const fullDayText = (value: Shown) => (isKnownDate(value) ? dateText(value, 'Y/m/d') : '-')
/** "2026/12/24 14:05:00" */
export const fullMomentText = (value: Shown) => (isKnownDate(value) ? dateText(value, 'Y/m/d H:i:s') : '-')

/** "12-01 – 12-05", one day by itself, and both with their year where one is of another. An end that is open is "…". */
export function spanText([from, to]: readonly [from: Shown, to: Shown]): string {
  const known = [from, to].filter(isKnownDate)
  if (!known.length) return '-'
  const pattern = known.every(isOfThisYear) ? 'm-d' : 'Y-m-d'
  const days = [from, to].map((day) => (isKnownDate(day) ? dateText(day, pattern) : '…'))
  return [...new Set(days)].join(' – ')
}
