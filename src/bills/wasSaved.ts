import { FLOAT_CALC } from '@/common'
import type { BillLine, LineChanges, QtyKey } from './line'

/** Whether changes that nobody confirmed are on their bill, by its pieces before and after. Nothing when these can't tell. */
export function wasSaved({ add = [], upd = [], del = [] }: LineChanges, before: number, after: number, qtyKey: QtyKey) {
  const sum = (lines: BillLine[], qtyOf: (line: BillLine) => unknown) =>
    lines.reduce((total, line) => FLOAT_CALC.add(total, Number(qtyOf(line) || 0)), 0)
  const brought = sum([...add, ...upd], (line) => line[qtyKey])
  const expected = FLOAT_CALC.subtract(FLOAT_CALC.add(before, brought), sum([...upd, ...del], (line) => line.originQty))
  if (expected === before) return undefined
  return after === expected ? true : after === before ? false : undefined
}
