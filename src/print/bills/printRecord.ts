import { GetDateTime, IS_DATE_FORMAT } from '@/common'
import type { PrintRecord } from '../template/columns'

/** Whether a value is a date. A code such as "A-1" can be parsed as a date, too, but isn't one. */
export const isDate = (value: unknown): value is string =>
  typeof value === 'string' && /^\d{4}[-/]\d{1,2}[-/]\d{1,2}([T ]|$)/.test(value) && IS_DATE_FORMAT(value)

/** A date without its time, or nothing. */
export const dateOnly = (value: unknown) => (isDate(value) ? GetDateTime(value, 'date') : '')

/** A paper's values for its template: each date also as "<field>_time" and "<field>_date". */
export function withDateTexts(record: PrintRecord): PrintRecord {
  const dates = Object.entries(record).filter((field): field is [string, string] => isDate(field[1]))
  const texts = dates.flatMap(([name, date]) => [
    [`${name}_time`, GetDateTime(date)],
    [`${name}_date`, dateOnly(date)],
  ])
  return { ...record, ...Object.fromEntries(texts) }
}

/** The lines, under each of the three names that templates use for them. */
export const asLines = <T>(lines: T) => ({ tableData: lines, existTableData: lines, detailsListData: lines })
export const asLineColumns = <T>(columns: T) => ({
  tableDataColumn: columns,
  existTableDataColumn: columns,
  detailsListDataColumn: columns,
})
