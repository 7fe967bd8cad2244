import type { Text } from '@/api'
import type { FigureForm } from '@/common'
import type { ReportColumn } from './useColumns'

/** A report's columns, each in a line: the row's field, and the column's text. */
export function columnsOf<Row>() {
  const of =
    (form?: FigureForm) =>
    (key: string, ...text: Text): ReportColumn<Row> => ({ key, text, ...(form && { form }) })
  return { word: of(), money: of('money'), count: of('number'), percent: of('percent2') }
}
