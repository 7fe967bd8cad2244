import type { ListPiece, Piece, SalePiece } from './pieces'
import { readSettings, textOf, type PrintValues, type TemplateItem } from './template'

export interface Picture {
  base64: string
  caption?: string
}

/** One line: a text, or up to five in columns. */
export type Line = string[]

/** A piece of a receipt, independent of the printer: each printer draws it in its own way. */
export interface Block {
  /** The name by which printers choose how to draw the piece. */
  piece: SalePiece | ListPiece
  /** The design's code, where one kind has several forms. */
  code: string
  heading: Line[]
  lines: (Line | Picture)[]
}

/** The differences between the printers' texts. */
export interface Dialect {
  /** The text after each amount of the goods. */
  unit?: string
  /** The text after the name of a payment method. */
  colon?: string
  /** The text before the conditions of a list. */
  conditionsLabel?: string
  /** Prints the conditions of a list although its design leaves them out. */
  alwaysPrintsConditions?: boolean
  /** Prints no pictures of the shop, so their settings needn't be readable. */
  noPictures?: boolean
}

export type Content = Partial<Omit<Block, 'piece'>>
export type Contents<Name extends string> = Record<
  Name,
  (item: TemplateItem, values: PrintValues, dialect: Dialect) => Content
>

export const isPicture = (line: Line | Picture): line is Picture => !Array.isArray(line)

interface Columns {
  firstLine: { value: { name: string; value: string }[] }
  secondLine: { value: { name: string; value: string }[] }
}

const fits = (line: Line) => line.length > 0 && line.length < 6

/** A table whose columns the shop has chosen, in one or two lines for each record. */
export function ownTable({ itemJson }: TemplateItem, records: unknown): Pick<Block, 'heading' | 'lines'> {
  const { firstLine, secondLine } = readSettings<Columns>(itemJson)
  const lines = [firstLine, secondLine].map((line) => line?.value ?? readSettings<never>(undefined))
  return {
    heading: lines.map((columns) => columns.map(({ name }) => textOf(name))).filter(fits),
    lines: rowsOf(records).flatMap((record) =>
      lines.map((columns) => columns.map(({ value }) => textOf(record[value]))).filter(fits),
    ),
  }
}

export const rowsOf = (value: unknown) => (Array.isArray(value) ? (value as PrintValues[]) : [])

/** Sorts the pieces of a design into their order on paper; pieces of the same kind keep theirs. */
export function blocksOf<Name extends SalePiece | ListPiece>(
  pieces: Piece<Name>[],
  contents: Contents<Name>,
  place: (item: Piece<Name>) => number,
  values: PrintValues,
  dialect: Dialect,
): Block[] {
  return [...pieces]
    .sort((one, other) => place(one) - place(other))
    .map((item) => ({
      piece: item.piece,
      code: textOf(item.itemValue),
      heading: [],
      lines: [],
      ...contents[item.piece](item, values, dialect),
    }))
}
