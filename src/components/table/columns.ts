import { figureText, isFall, type FigureForm } from '@/common'

type Shown = string | number | null | undefined

/** A column of a table. What it shows may also come from the slot of its key. */
export interface TableColumn<T> {
  key: string
  text: string
  /** Without one, the row's field of its key. */
  value?: (row: T) => Shown
  /** Stands at the right, with digits in columns. */
  isNumber?: boolean
  /** How its figures are written; they stand at the right. */
  form?: FigureForm
  /** Its value is the path of a picture. */
  isPicture?: boolean
  /** Bad news are red. Rates that fall are known by themselves. */
  isWorse?: (row: T) => boolean
  /** A second line in small letters. */
  below?: (row: T) => Shown
  /** Takes no room while none of the rows has anything to say in it. */
  isRare?: boolean
  /** Stays in sight, before the others. Where no column says so, the first one does. */
  frozen?: boolean
  hidden?: boolean
}

type Valued<T> = Pick<TableColumn<T>, 'key' | 'value' | 'form' | 'isWorse'>
const shownOf = <T>(row: T, { key, value }: Valued<T>) => (value ? value(row) : (row as Record<string, Shown>)[key])
export const cellText = <T>(row: T, column: Valued<T>) => {
  const shown = shownOf(row, column)
  return column.form ? figureText(shown, column.form) : shown
}
export const isBadNews = <T>(row: T, column: Valued<T>) =>
  column.isWorse?.(row) ?? isFall(shownOf(row, column), column.form)

/** What is seen of the columns: frozen ones first, hidden and idle ones not at all. */
export function shownColumns<T>(columns: TableColumn<T>[], rows: readonly T[]) {
  const isChosen = columns.some(({ frozen }) => frozen !== undefined)
  const seen = columns.filter(
    (column) => !column.hidden && (!column.isRare || rows.some((row) => cellText(row, column))),
  )
  const marked = seen.map((column, index) => ({ ...column, frozen: isChosen ? !!column.frozen : !index }))
  return [...marked.filter(({ frozen }) => frozen), ...marked.filter(({ frozen }) => !frozen)]
}
