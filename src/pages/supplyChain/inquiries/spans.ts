import { GET_DAY } from '@/common'

export type Span = [first: Date, last: Date]

const endOf = (date: Date) => new Date(date.setHours(23, 59, 59, 999))

/** A whole month, counted from this one. */
function month(offset: number): Span {
  const now = new Date()
  return [new Date(now.getFullYear(), now.getMonth() + offset, 1), endOf(new Date(now.getFullYear(), now.getMonth() + offset + 1, 0))]
}
const lastDays = (days: number): Span => [GET_DAY(1 - days, 'begin'), GET_DAY(0, 'end')]

/** From the day after this date so many months ago. Where that month is shorter, from the first of the next. */
function lastMonths(months: number): Span {
  const now = new Date()
  const day = Math.min(now.getDate(), new Date(now.getFullYear(), now.getMonth() - months + 1, 0).getDate())
  return [new Date(now.getFullYear(), now.getMonth() - months, day + 1), GET_DAY(0, 'end')]
}

export const spans = {
  today: () => lastDays(1),
  yesterday: (): Span => [GET_DAY(-1, 'begin'), GET_DAY(-1, 'end')],
  // Weeks begin on Monday.
  thisWeek: (): Span => [GET_DAY(-((new Date().getDay() + 6) % 7), 'begin'), GET_DAY(0, 'end')],
  thisMonth: () => month(0),
  lastMonth: () => month(-1),
  sevenDays: () => lastDays(7),
  oneMonth: () => lastMonths(1),
  threeMonths: () => lastMonths(3),
  halfYear: () => lastMonths(6),
}

/** The fields of a list's tab: reckoned each time they are asked for, since the list may stay open overnight. */
export const spanFields = <From extends string, To extends string>(from: From, to: To, span: () => Span) =>
  Object.defineProperties({}, {
    [from]: { get: () => span()[0], enumerable: true },
    [to]: { get: () => span()[1], enumerable: true },
  }) as Record<From | To, Date>
