import { serverTime } from './clock'
import { dateText, type DateValue } from './dateText'

const patterns = { dateTime: 'Y-m-d H:i:s', date: 'Y-m-d', month: 'Y-m', monthDate: 'Y-m-d H:i' }
export type DateForm = keyof typeof patterns

/** Writes "-", and placeholder dates as they are; the GetDateTime of the index writes "/" and leaves those blank. */
export function GetDateTime(value: DateValue | null = serverTime(), form: DateForm = 'dateTime'): string {
  return value === '' || value === null ? '' : dateText(value, patterns[form])
}
