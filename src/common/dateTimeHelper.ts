import { serverTime } from './clock'
import { dateText, type DateValue } from './dateText'

const patterns = { dateTime: 'Y-m-d H:i:s', date: 'Y-m-d', month: 'Y-m', monthDate: 'Y-m-d H:i' }
export type DateForm = keyof typeof patterns

/**
 * Writes "2026-12-24", and placeholder dates as they are. The function of the same name in the index writes
 * "2026/12/24", and leaves placeholders blank.
 */
export function GetDateTime(value: DateValue | null = serverTime(), form: DateForm = 'dateTime'): string {
  return value === '' || value === null ? '' : dateText(value, patterns[form])
}
