import type { Text } from '@/api'
import { dateText, readDate } from '@/common'

/** A month's days as texts: "2024/9/01". */
export const getDaysInMonth = (year: number | string, month: number | string) => {
  const [y, m] = [year, month].map((part) => parseInt(String(part), 10))
  return Array.from(
    { length: new Date(y, m, 0).getDate() },
    (_, index) => `${y}/${m}/${String(index + 1).padStart(2, '0')}`,
  )
}

/** Whether two texts mean the same day, however they are written. Text that isn't a date never matches. */
export function compareDate(one: string, other: string) {
  const [a, b] = [one, other].map((text) =>
    text && !Number.isNaN(readDate(text).getTime()) ? dateText(text, 'Ymd') : '',
  )
  return !!a && a === b
}

export interface Week {
  weeknum: number
  name?: Text
  begintime: string
  endtime: string
  /** The positions of the week's days in the month, from Monday to Sunday; undefined for days of another month. */
  days: (number | undefined)[]
}
const names: Text[] = [
  ['firstWeek', '第一周'],
  ['secondWeek', '第二周'],
  ['thirdWeek', '第三周'],
  ['fourthWeek', '第四周'],
  ['fifthWeek', '第五周'],
]
export const weekdays: Text[] = [
  ['monday', '周一'],
  ['tuesday', '周二'],
  ['wednesday', '周三'],
  ['thursday', '周四'],
  ['friday', '周五'],
  ['saturday', '周六'],
  ['sunday', '周日'],
]

/** The weekday of a month's day: 0 is Monday. */
export const weekdayOf = (year: number, month: number, index: number) =>
  (new Date(year, month - 1, index + 1).getDay() + 6) % 7

/** A month as weeks from Monday to Sunday. */
export function GetWeekDate(year: number, month: number): Week[] {
  const dates = getDaysInMonth(year, month)
  const before = weekdayOf(year, month, 0)
  return Array.from({ length: Math.ceil((before + dates.length) / 7) }, (_, week) => {
    const days = Array.from({ length: 7 }, (_day, weekday) => week * 7 + weekday - before).map((index) =>
      index >= 0 && index < dates.length ? index : undefined,
    )
    const own = days.filter((index) => index !== undefined)
    return { weeknum: week + 1, name: names[week], begintime: dates[own[0]], endtime: dates[own[own.length - 1]], days }
  })
}
