/** A column of a printed table, or a cell of its heading. */
export interface PrintColumn {
  /** The row's field; "seq" is the running number. */
  prop?: string
  label?: string
  /** Further headings, one for each extra line of the heading. */
  subLabel?: string[]
  /** Holds the word "总计" in the last line. */
  isTotalText?: boolean
  hasTotal?: boolean
  /** The total to show; without one the print service adds the column up. */
  totalNum?: string | number
  rowspan?: number
  /** The field that is shown of a value that is a list. */
  arrayLabel?: string
  /** Several fields in one column, below each other. */
  colkey?: { label?: string; prop: string; parentKey?: string }[]
  /** Shows only the first of several fields. */
  time?: boolean
}

/** One line of headings, or several lines, of which the first has the columns. */
export type PrintColumns = PrintColumn[] | PrintColumn[][]

export type PrintRow = Record<string, unknown>
export type PrintRecord = Record<string, unknown>

/** The columns and rules that a bill adds to its template. */
export interface TemplatePlugin {
  /** The columns of a list, under its name and "Column". */
  [listColumn: `${string}Column`]: PrintColumns | ((rows: PrintRow[]) => { cols: PrintColumns; data: PrintRow[] })
  /** The field with the picture, for image items that name none. */
  imageKey?: string
  /** May change the "label:prop" pairs of a table that was designed as HTML. */
  tableColumnHandler?: (pairs: string[]) => void
}
