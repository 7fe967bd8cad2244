import { figureText, type FigureForm } from '@/common'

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
  /** Its value is the path of a picture. */
  isPicture?: boolean
  /** Bad values are red. */
  isWorse?: (row: T) => boolean
  /** A second line in small letters. */
  below?: (row: T) => Shown
  /** Hidden while none of the rows has a value for it. */
  isRare?: boolean
  /** Stays visible at the left. If no column has it, the first one is frozen. */
  frozen?: boolean
  hidden?: boolean
}

export const cellText = <T>(row: T, { key, value, form }: TableColumn<T>) => {
  const shown = value ? value(row) : (row as Record<string, Shown>)[key]
  return form ? figureText(shown, form) : shown
}

/** The columns in the order in which they are shown: frozen ones first, without hidden and empty ones. */
export function shownColumns<T>(columns: TableColumn<T>[], rows: readonly T[]) {
  const isChosen = columns.some(({ frozen }) => frozen !== undefined)
  const seen = columns.filter(
    (column) => !column.hidden && (!column.isRare || rows.some((row) => cellText(row, column))),
  )
  const marked = seen.map((column, index) => ({ ...column, frozen: isChosen ? !!column.frozen : !index }))
  return [...marked.filter(({ frozen }) => frozen), ...marked.filter(({ frozen }) => !frozen)]
}
