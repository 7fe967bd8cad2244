/** A date, a text that the platform can read, or milliseconds since 1970. */
export type DateValue = Date | string | number

/** Always returns a new date. WebKit needs a "T" where the back end writes a blank. */
export function readDate(value: DateValue): Date {
  if (typeof value !== 'string') return new Date(value)
  const date = new Date(value.replace(/^(\d{4}-\d\d-\d\d) (?=\d\d:\d\d(:\d\d)?$)/, '$1T'))
  // A date without a time is read as midnight UTC, which is still the day before in time zones further west.
  const isDayBefore = /^\d{4}-\d\d-\d\d$/.test(value) && date.getTimezoneOffset() > 0
  return isDayBefore ? new Date(`${value}T00:00`) : date
}

/**
 * Writes a date by a pattern such as "Y/m/d H:i:s", in the device's zone or in UTC.
 * "n" and "j" are month and day without a leading zero. A date that is missing, or can't be read, is "-".
 */
export function dateText(value: DateValue | null | undefined, pattern: string, zone: '' | 'UTC' = ''): string {
  const date = readDate(value ?? '')
  if (Number.isNaN(date.getTime())) return '-'
  const get = (field: 'FullYear' | 'Month' | 'Date' | 'Hours' | 'Minutes' | 'Seconds') =>
    date[`get${zone}${field}` as const]()
  const two = (number: number) => String(number).padStart(2, '0')
  const fields: Record<string, () => string> = {
    Y: () => String(get('FullYear')),
    m: () => two(get('Month') + 1),
    n: () => String(get('Month') + 1),
    d: () => two(get('Date')),
    j: () => String(get('Date')),
    H: () => two(get('Hours')),
    i: () => two(get('Minutes')),
    s: () => two(get('Seconds')),
  }
  return pattern.replace(/[YmndjHis]/g, (letter) => fields[letter]())
}
