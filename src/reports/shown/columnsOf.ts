import type { Text } from '@/api'
import type { FigureForm } from '@/common'
import type { ReportColumn } from './useColumns'

/** Defines a report's columns, each in one line: the row's field and the column's title. */
export function columnsOf<Row>() {
  const columnMaker =
    (form?: FigureForm) =>
    (key: keyof Row & string, ...text: Text): ReportColumn<Row> => ({ key, text, ...(form && { form }) })
  return {
    word: columnMaker(),
    money: columnMaker('money'),
    count: columnMaker('number'),
    percent: columnMaker('percent2'),
  }
}
