import { serverTime } from './clock'
import { isPlaceholder } from './dates'
import { dateText, readDate, type DateValue } from './dateText'

type Shown = DateValue | null | undefined

/** Whether the value is a real date. The back end writes the years 1 and 3000 if there is none. */
export const isKnownDate = (value: Shown): value is DateValue =>
  value !== '' && value != null && !isPlaceholder(value) && !Number.isNaN(readDate(value).getTime())
const isOfThisYear = (value: DateValue) => readDate(value).getFullYear() === serverTime().getFullYear()
const shortText = (value: Shown, rest: string) =>
  isKnownDate(value) ? dateText(value, isOfThisYear(value) ? rest : `Y-${rest}`) : '-'

/** A day as users read it: "12-24", and "2025-12-24" in another year. An unknown one is "-". */
export const dayText = (value: Shown) => shortText(value, 'm-d')

/** A moment as users read it: "12-24 14:05", and "2025-12-24 14:05" in another year. An unknown one is "-". */
export const momentText = (value: Shown) => shortText(value, 'm-d H:i')

/** A day as services and date fields expect it: "2026-12-24", or an empty text for an unknown one. */
export const plainDay = (value: Shown) => (isKnownDate(value) ? dateText(value, 'Y-m-d') : '')

/** For pages that always show the whole date: "2026/12/24". */
export const fullDayText = (value: Shown) => (isKnownDate(value) ? dateText(value, 'Y/m/d') : '-')
/** "2026/12/24 14:05:00" */
export const fullMomentText = (value: Shown) => (isKnownDate(value) ? dateText(value, 'Y/m/d H:i:s') : '-')

/**
 * "12-01 – 12-05". If both days are the same, only one is written. If one of them is in another year, both are written
 * with their year. An open end is "…".
 */
export function spanText([from, to]: readonly [from: Shown, to: Shown]): string {
  const knownDays = [from, to].filter(isKnownDate)
  if (!knownDays.length) return '-'
  const pattern = knownDays.every(isOfThisYear) ? 'm-d' : 'Y-m-d'
  const days = [from, to].map((day) => (isKnownDate(day) ? dateText(day, pattern) : '…'))
  return [...new Set(days)].join(' – ')
}
