import { serverTime } from './clock'
import { dateText, readDate, type DateValue } from './dateText'
import { GET_DAY } from './dates'

// Bounds of the reports' periods, in local time.

export const getStartTime = (date: DateValue) => dateText(date, 'Y/n/j 00:00:00')
export const getEndTime = (date: DateValue) => dateText(date, 'Y/n/j 23:59:59')
export const yesterday = () => dateText(GET_DAY(-1), 'Y/n/j')
export const firstDay = (date: DateValue) => dateText(date, 'Y/n/01 00:00:00')

/** Counts months from the value's month; day 0 is the last day of the month before. */
function lastDayOfMonth(value: DateValue, months = 0) {
  const date = readDate(value)
  return dateText(new Date(date.getFullYear(), date.getMonth() + months + 1, 0), 'Y/m/d 23:59:59')
}

export const getCurrentMonthLast = (value: DateValue) => lastDayOfMonth(value)

/** The previous calendar month, despite its name. */
export function getLast3Month() {
  const endDate = lastDayOfMonth(serverTime(), -1)
  return { startDate: `${endDate.slice(0, 8)}01 00:00:00`, endDate }
}
