import { GetDateTime, isUtcDate } from '@/common'
import { pixels } from '../service/wire'
import type { PrintRecord, PrintRow } from './columns'
import type { Argument, Statement } from './statements'

/** A text at its position. In a repeated row, each text gets the styles that follow in the template. */
export interface PlacedText {
  name: string
  top: Argument
  left: Argument
  width: Argument
  height: Argument
  text: string
  repeated: boolean
}

/** A position, moved down by a number of pixels. A position that doesn't move keeps its unit. */
export const movedBy = (top: Argument, shift: number): Argument => {
  const place = pixels(top)
  if (shift && !Number.isNaN(place)) return place + shift
  return typeof top === 'string' && /^-?[\d.]+$/.test(top) ? Number(top) : top
}

const toText = (value: unknown) => (value === undefined || value === null ? '' : String(value))

/** The text of a field when several bills are printed together: dates are formatted, and a 0 is shown. */
function textOrDate(value: unknown) {
  return typeof value === 'string' && isUtcDate(value) ? GetDateTime(value) : toText(value)
}

/**
 * The texts that a data item becomes. "field" belongs to the record itself; "list*field*28" makes one text for each
 * row, 28 apart, and "list%field" does so for several bills that are printed together (`many`).
 */
export function textsOf({ args }: Statement, record: PrintRecord, many: boolean, shift = 0): PlacedText[] {
  const [key, top, left, width, height] = args
  const name = String(key)
  const place = { left, width, height }
  const sign = name.includes('*') ? '*' : many && name.includes('%') ? '%' : undefined
  if (!sign) {
    const text = many ? textOrDate(record[name]) : toText(record[name] || '')
    return [{ name, top: movedBy(top, shift), ...place, text, repeated: false }]
  }
  const [list, field, ownStep] = name.split(sign)
  const rows = record[list]
  if (!Array.isArray(rows)) return []
  const step = (many && sign === '*' && pixels(ownStep)) || pixels(height)
  return rows.map((row: PrintRow, at) => ({
    name: field,
    top: movedBy(top, shift + at * step),
    ...place,
    height: sign === '%' ? 30 : height,
    text: toText(row[field]),
    repeated: true,
  }))
}
