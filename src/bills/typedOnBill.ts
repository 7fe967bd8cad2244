import { isSame, merge } from '@/changes'
import { FLOAT_CALC } from '@/common'
import type { Bill, BillHeader } from './kind'
import type { BillLine } from './line'
import { unwatched } from './lines/unwatched'

const copy = <T>(value: T): T => JSON.parse(JSON.stringify(value))

/** A bill's header and the changed ones of its lines, as they were shown. */
export interface Began<H> {
  header: H
  lines: BillLine[]
}

/** What a user has typed on a bill, and not saved, stands on it again after it had to be loaded anew. */
export function typedOnBill<H extends BillHeader>(bill: Bill<H>) {
  const { qtyKey } = bill.kind
  const qtyOf = (line: BillLine) => Number(line[qtyKey] || 0)
  let header = copy(bill.header)
  let lines = new Map<number, BillLine>()

  return {
    /** What his changes began with: they outlive a reload only with that. */
    began: () => ({
      header,
      lines: unwatched(bill.lines).flatMap(({ id, rowStatus }) => (rowStatus && lines.get(id)) || []),
    }),

    /** The bill stands there again as it was before a reload. */
    resume(began: Began<H>) {
      header = copy(began.header)
      lines = new Map(bill.lines.filter(({ id, rowStatus }) => id && !rowStatus).map((line) => [line.id, { ...line }]))
      for (const line of began.lines) lines.set(line.id, line)
    },
    /** The bill without his changes. */
    shown: () => ({ header, lines: [...lines.values()], totalQty: bill.savedQty }),

    /** The bill has come, or more of its lines. */
    came() {
      if (!bill.isModify) header = copy(bill.header)
      for (const line of unwatched(bill.lines)) if (!line.rowStatus && line.id) lines.set(line.id, { ...line })
    },

    /** Before it is loaded anew. Answers how to put the changes back, and whether there are any. */
    take() {
      const [typedHeader, shownHeader, before] = [copy(bill.header), header, lines]
      const changed = bill.lines.filter((line) => line.id && line.rowStatus).map((line) => ({ ...line }))
      const hasHeader = bill.isModify
      lines = new Map()
      return () => {
        if (!bill.isModifiable) return false
        if (hasHeader) {
          const { record } = merge<BillHeader>(shownHeader, typedHeader, bill.header)
          bill.isModify = !isSame(record, bill.header)
          bill.header = record as H
        }
        for (const typed of changed) {
          const [was, line] = [before.get(typed.id), bill.lines.find(({ id }) => id === typed.id)]
          if (!was || !line) continue
          const { rowStatus, originQty: _qty, originAmount: _amount, ...own } = typed
          const qty = qtyOf(line)
          const merged = rowStatus === 'del' ? line : merge<Partial<BillLine>>(was, { ...was, ...own }, line).record
          if (rowStatus !== 'del' && isSame(merged, line)) continue
          Object.assign(line, merged, { rowStatus })
          bill.totalQty = FLOAT_CALC.add(bill.totalQty, (rowStatus === 'del' ? 0 : qtyOf(line)) - qty)
          bill.isDtlModify = true
        }
        return bill.isModify || bill.isDtlModify
      }
    },
  }
}
