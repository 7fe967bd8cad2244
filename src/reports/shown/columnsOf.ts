import type { Text } from '@/api'
import type { FigureForm } from '@/common'
import type { ReportColumn } from './useColumns'

/** Defines a report's columns, each in one line: the row's field and the column's title. */
export function columnsOf<Row>() {
  const of =
    (form?: FigureForm) =>
    (key: keyof Row & string, ...text: Text): ReportColumn<Row> => ({ key, text, ...(form && { form }) })
  return { word: of(), money: of('money'), count: of('number'), percent: of('percent2') }
}
