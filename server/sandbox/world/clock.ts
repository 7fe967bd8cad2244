export const hour = 3_600_000
const day = 24 * hour
/** The retailer's clock is eight hours ahead, wherever the server stands. */
const ahead = 8 * hour

/** The number of the retailer's day in which a moment lies. */
export const dayOf = (at: number) => Math.floor((at + ahead) / day)
/** The first moment of a day. */
export const startOf = (dayNumber: number) => dayNumber * day - ahead
/** Hours since the retailer's midnight, with their fraction. */
export const hourOf = (at: number) => ((at + ahead) % day) / hour
export const dayAt = (year: number, month: number, date: number) => Math.floor(Date.UTC(year, month - 1, date) / day)

export interface CalendarDay {
  year: number
  /** 1 to 12. */
  month: number
  date: number
  /** 0 is Sunday. */
  weekday: number
}
const calendar = new Map<number, CalendarDay>()
/** The calendar date of a day; without a number, today's. */
export function dateOf(dayNumber = dayOf(Date.now())): CalendarDay {
  const known = calendar.get(dayNumber)
  if (known) return known
  const date = new Date(dayNumber * day)
  const calendarDay = {
    year: date.getUTCFullYear(),
    month: date.getUTCMonth() + 1,
    date: date.getUTCDate(),
    weekday: date.getUTCDay(),
  }
  calendar.set(dayNumber, calendarDay)
  return calendarDay
}

/** "2026-03-01", or with fewer digits "2026-3-1". */
export function dayText(dayNumber: number, digits = 2) {
  const { year, month, date } = dateOf(dayNumber)
  return [year, ...[month, date].map((part) => String(part).padStart(digits, '0'))].join('-')
}

/** The last date of a month; its number may run over the turn of the year. */
export const lastDate = (year: number, month: number) => new Date(Date.UTC(year, month, 0)).getUTCDate()

/** The same date so many months later, or the month's last one. */
export function monthsLater(dayNumber: number, months: number) {
  const { year, month, date } = dateOf(dayNumber)
  return dayAt(year, month + months, Math.min(date, lastDate(year, month + months)))
}

/** The suffix of a time by the retailer's clock, or in UTC. */
const zones = { retailer: '+08:00', utc: 'Z' }

/**
 * The moment that a request names. A text without a time zone is by the clock of `zone`, and a date alone means the
 * start of that day.
 */
export function momentOf(text: unknown, zone: keyof typeof zones = 'retailer') {
  // An ISO time needs "-", and two digits for the month and the day.
  const iso = String(text)
    .replaceAll('/', '-')
    .replace(/-(?=\d(?!\d))/g, '-0')
    .replace(' ', 'T')
  return Date.parse(iso.endsWith('Z') ? iso : (iso.includes('T') ? iso : `${iso}T00:00`) + zones[zone])
}
