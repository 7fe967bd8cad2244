import { readDate, type DateValue } from './dateText'
import { GET_DAY, IS_DATE_FORMAT } from './dates'

const hour = 3_600_000
let userZone: () => number | undefined = () => undefined

/**
 * Sets the function that returns the signed-in user's time zone, in hours east of UTC. Without a zone, the device's
 * zone is used.
 */
export function setUserTimeZone(read: () => number | undefined) {
  userZone = read
}

const deviceZone = (date: Date) => -date.getTimezoneOffset() / 60

/** A date text, a number of days from now, or a point in time. */
const readMoment = (value: DateValue) =>
  value instanceof Date || IS_DATE_FORMAT(value) ? readDate(value) : GET_DAY(Number(value))

/** When the value's calendar day, as the device shows it, begins in another time zone. */
export function GET_ZERO_HOUR_BY_TIMEZONE(value: DateValue, zone: number): Date {
  const date = readMoment(value)
  return new Date(Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) - zone * hour)
}

interface ZoneOptions {
  /** Converts from the user's local time back to the point in time. */
  isReverse?: boolean
  /** Returns the start of that day for the user; the default when the value is a number of days from now. */
  isZeroHour?: boolean
}

/** Shifts a point in time so that the device shows the user's local time, to the second. Empty for an empty value. */
export function TIMEZONE_TRANS(value: DateValue | null | undefined, options: ZoneOptions = {}): Date | '' {
  if (!value && value !== 0) return ''
  const { isReverse = false, isZeroHour = !(value instanceof Date) && !IS_DATE_FORMAT(value) } = options
  const date = readMoment(value)
  const zone = userZone() ?? deviceZone(date)
  const shift = (zone - deviceZone(date)) * hour
  const moved = new Date(date.getTime() + (isReverse ? -shift : shift))
  moved.setMilliseconds(0)
  return isZeroHour ? GET_ZERO_HOUR_BY_TIMEZONE(moved, zone) : moved
}
