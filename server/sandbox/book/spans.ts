import { dateOf, dayAt, dayOf, lastDate, monthsLater, startOf } from '../world/clock'

/** A period in ms. Its last moment belongs to it. */
export interface Span {
  from: number
  until: number
}

/** Whole days by the retailer's calendar. */
export const days = (first: number, last: number): Span => ({ from: startOf(first), until: startOf(last + 1) - 1 })

/** Months may lie beyond the turn of the year: month 0 is last December. */
export const monthOf = (year: number, month: number) =>
  days(dayAt(year, month, 1), dayAt(year, month, lastDate(year, month)))

/** The weeks of a period, Monday to Sunday. The first and the last one may be shorter. */
export function weeksIn(firstDay: number, lastDay: number): Span[] {
  const weekStarts = Array.from({ length: lastDay - firstDay + 1 }, (_, index) => firstDay + index).filter(
    (day) => day === firstDay || dateOf(day).weekday === 1,
  )
  return weekStarts.map((day, index) => days(day, (weekStarts[index + 1] ?? lastDay + 1) - 1))
}

/** The part of a period up to now, for comparisons and averages. */
export const elapsedPart = ({ from, until }: Span): Span => ({ from, until: Math.min(until, Date.now()) })
/** The days of a period up to today, the latest first. */
export function elapsedDays(span: Span) {
  const last = dayOf(elapsedPart(span).until)
  return Array.from({ length: Math.max(0, last - dayOf(span.from) + 1) }, (_, index) => last - index)
}
export const elapsedDayCount = (span: Span) => Math.max(1, elapsedDays(span).length)

/** The distance to an earlier period. */
export interface Step {
  days?: number
  months?: number
}
export const yearBefore: Step = { months: 12 }

/** The same part of an earlier period. Whole months are compared with whole months. */
export function earlier(span: Span, { days: dayStep = 0, months = 0 }: Step): Span {
  const { from, until } = elapsedPart(span)
  const move = (at: number, isEnd = false) => {
    const day = dayOf(at)
    let earlierDay = monthsLater(day - dayStep, -months)
    const { year, month, date } = dateOf(day)
    const isWholeMonth =
      isEnd &&
      months &&
      dateOf(dayOf(from)).date === 1 &&
      date === lastDate(year, month) &&
      at >= startOf(day + 1) - 1000
    if (isWholeMonth) {
      const earlierDate = dateOf(earlierDay)
      earlierDay += lastDate(earlierDate.year, earlierDate.month) - earlierDate.date
    }
    return startOf(earlierDay) + at - startOf(day)
  }
  return { from: move(from), until: move(until, true) }
}

/** The distance to the period right before this one: in months for whole months, else in days. */
export function stepOf({ from, until }: Span): Step {
  const [first, last] = [dayOf(from), dayOf(until)].map(dateOf)
  const isWhole = first.date === 1 && last.date === lastDate(last.year, last.month)
  return isWhole
    ? { months: (last.year - first.year) * 12 + last.month - first.month + 1 }
    : { days: dayOf(until) - dayOf(from) + 1 }
}
