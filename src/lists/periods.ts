import type { Text } from '@/api'
import { readDate, serverTime, type DateValue } from '@/common'
import { todayOnline } from '@/store'

/** From the first moment of a day to the last moment of another, by the device's clock. */
export type Span = readonly [from: Date, to: Date]

/** Whole days, from one to another. */
export const wholeDays = (first: DateValue, last: DateValue): Span => [
  new Date(readDate(first).setHours(0, 0, 0, 0)),
  new Date(readDate(last).setHours(23, 59, 59, 999)),
]

type Day = (now: Date) => Date
/** The day this many days from today. */
const day =
  (offset: number): Day =>
  (now) =>
    new Date(now.getFullYear(), now.getMonth(), now.getDate() + offset)
/** The given day of the month that is `offset` months from now. Day 0 is the last day of the month before it. */
const month =
  (offset: number, date = 1): Day =>
  (now) =>
    new Date(now.getFullYear(), now.getMonth() + offset, date)
const year =
  (offset: number, months = 0, date = 1): Day =>
  (now) =>
    new Date(now.getFullYear() + offset, months, date)
/** 1 is Monday, 7 Sunday. */
const weekday =
  (number: number): Day =>
  (now) =>
    day(number - (now.getDay() || 7))(now)

/** The same date some months ago. When that month is too short, it is as far from its end as today is from the end of this month. */
const monthsAgo =
  (months: number): Day =>
  (now) => {
    const [daysThisMonth, daysThatMonth] = [month(1, 0), month(1 - months, 0)].map((last) => last(now).getDate())
    const date = now.getDate()
    return month(-months, date <= daysThatMonth ? date : daysThatMonth - (daysThisMonth - date))(now)
  }

const table = {
  today: { text: ['onToDay', '今日'], from: day(0), to: day(0) },
  yesterday: { text: ['yesterday', '昨日'], from: day(-1), to: day(-1) },
  thisWeek: { text: ['thisWeek', '本周'], from: weekday(1), to: weekday(7) },
  last7days: { text: ['BatchMod_seven', '近7天'], from: day(-6), to: day(0) },
  last30days: { text: ['nearlyThirtyDays', '近30天'], from: day(-29), to: day(0) },
  thisMonth: { text: ['thisMonth', '本月'], from: month(0), to: month(1, 0) },
  lastMonth: { text: ['lastMonth', '上月'], from: month(-1), to: month(0, 0) },
  twoMonthsAgo: { text: ['monthNumber', '{0}月'], from: month(-2), to: month(-1, 0) },
  threeMonthsAgo: { text: ['monthNumber', '{0}月'], from: month(-3), to: month(-2, 0) },
  oneMonth: { text: ['RECEIV001', '近一月'], from: monthsAgo(1), to: day(0) },
  threeMonths: { text: ['threeMonth', '近三月'], from: monthsAgo(3), to: day(0) },
  halfYear: { text: ['halfYear', '近半年'], from: monthsAgo(6), to: day(0) },
  // These two periods begin on the last day of their first month.
  threeMonthEnds: { text: ['threeMonth', '近三月'], from: month(-2, 0), to: month(1, 0) },
  sixMonthEnds: { text: ['sixMonth', '近六月'], from: month(-5, 0), to: month(1, 0) },
  thisYear: { text: ['thisYear', '今年'], from: year(0), to: year(1, 0, 0) },
  yearToDate: { text: ['ThisYears', '本年'], from: year(0), to: day(0) },
  lastYear: { text: ['LastYear', '去年'], from: year(-1), to: year(0, 0, 0) },
} satisfies Record<string, { text: Text; from: Day; to: Day }>

/** Named periods, which depend on today's date. */
export type Period = keyof typeof table
/** The user's choice: a named period, or custom days. */
export type ChosenDays = Period | Span

/** The day to which the shown figures belong. Whatever is computed with it follows a new day. */
const shownDay = () => new Date(todayOnline.value)

/** The name of a period. A period such as "two months ago" is shown as the number of its month. */
export const periodText = (period: Period) =>
  [...table[period].text, table[period].from(shownDay()).getMonth() + 1] as unknown as Text

/**
 * The first and last day of a period at a given moment. Call it with `serverTime()` for each request, since a page may stay
 * open overnight; the caller writes them in the format that its service expects. Without a moment, they are for a heading.
 */
export const daysOf = (chosen: ChosenDays, now = shownDay()): Span =>
  typeof chosen === 'string' ? wholeDays(table[chosen].from(now), table[chosen].to(now)) : wholeDays(...chosen)

/** The whole month that is `offset` months from this one. */
export const monthOf = (offset: number, now: Date): Span => wholeDays(month(offset)(now), month(offset + 1, 0)(now))

/**
 * Extends the chosen days: from the earliest day of the offered periods until today. Undefined if the chosen days already
 * include all of this.
 */
export function widerDays(chosen: ChosenDays, offers: readonly (Period | readonly [Period, Text])[]): Span | undefined {
  const now = serverTime()
  const starts = offers.map((offer) => daysOf(typeof offer === 'string' ? offer : offer[0], now)[0])
  const [first, last] = daysOf(chosen, now)
  const [from, to] = wholeDays(Math.min(...[first, ...starts].map(Number)), now)
  return first <= from && last >= to ? undefined : [from, to]
}
