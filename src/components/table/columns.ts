import { figureText, isFall, type FigureForm } from '@/common'

type Shown = string | number | null | undefined

/** A column of a table. Its cells may also come from the slot named like its key. */
export interface TableColumn<T> {
  key: string
  text: string
  /** By default the row's field of this key. */
  value?: (row: T) => Shown
  /** Aligned to the right, with digits of equal width. */
  isNumber?: boolean
  /** The format of its figures, which are aligned to the right. */
  form?: FigureForm
  /** The value is the path of a picture. */
  isPicture?: boolean
  /** Bad values are red. Falling rates are red automatically. */
  isWorse?: (row: T) => boolean
  /** A second line in small letters. */
  below?: (row: T) => Shown
  /** Hidden while none of the rows has a value for it. */
  isRare?: boolean
  /** Stays visible at the left. If no column has it, the first one is frozen. */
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

/** The columns in the order in which they are shown: frozen ones first, without hidden and empty ones. */
export function shownColumns<T>(columns: TableColumn<T>[], rows: readonly T[]) {
  const isChosen = columns.some(({ frozen }) => frozen !== undefined)
  const visibleColumns = columns.filter(
    (column) => !column.hidden && (!column.isRare || rows.some((row) => cellText(row, column))),
  )
  const marked = visibleColumns.map((column, index) => ({ ...column, frozen: isChosen ? !!column.frozen : !index }))
  return [...marked.filter(({ frozen }) => frozen), ...marked.filter(({ frozen }) => !frozen)]
}
