import { FLOAT_CALC } from '@/common'
import type { Line } from './sections'

/** Lines with a common field, and their number of pieces. */
export interface Group {
  name: string
  lines: Line[]
  qty: number
}
export const sumOf = (lines: Line[], field: string) =>
  lines.reduce((sum, line) => FLOAT_CALC.add(sum, Number(line[field] ?? 0)), 0)

/** The groups are in the order of their first lines. */
function grouped(lines: Line[], keyOf: (line: Line) => unknown, nameOf: (first: Line) => string, qty: string): Group[] {
  const groups = new Map<unknown, Line[]>()
  for (const line of lines) groups.set(keyOf(line), [...(groups.get(keyOf(line)) ?? []), line])
  return [...groups.values()].map((own) => ({ name: nameOf(own[0]), lines: own, qty: sumOf(own, qty) }))
}
export const byColour = (lines: Line[], qty: string) =>
  grouped(
    lines,
    ({ color }) => color || '',
    ({ color }) => String(color || '暂无颜色'),
    qty,
  )
export const byPlace = (lines: Line[]) =>
  grouped(
    lines,
    ({ stock_id }) => stock_id,
    ({ stock_name }) => String(stock_name),
    'ky_inv_qty',
  )
export const byCustomer = (lines: Line[]) =>
  grouped(
    lines,
    ({ customer_id }) => customer_id,
    ({ contact_name }) => String(contact_name),
    'qty',
  )
