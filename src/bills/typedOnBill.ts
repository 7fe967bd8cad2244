import { isSame, merge } from '@/changes'
import { FLOAT_CALC } from '@/common'
import type { Bill, BillHeader } from './kind'
import type { BillLine, LineChanges } from './line'
import { holdGoods } from './lines/holdGoods'
import { savedCodes } from './lines/uniqueCodes'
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

  const codeIds = () =>
    new Set(bill.lines.flatMap((line) => savedCodes(line, bill.kind.codesKey)).map((code) => code.id))

  /** Lines that have no id yet, as a bill holds them that is saved whole. What of them was sent stands on it by now. */
  function putBackHeld(held: BillLine[], sent: BillLine[]) {
    const same = (one: BillLine) => (other: BillLine) => other.skuId === one.skuId && other.rowStatus !== 'del'
    for (const was of sent) {
      const [typed, line] = [held.find(same(was)), bill.lines.find(same(was))]
      if (!line) continue
      const before = qtyOf(line)
      if (typed) {
        const { id: _id, rowStatus: _status, originQty: _qty, originAmount: _amount, ...own } = typed
        const merged = merge<Partial<BillLine>>(was, { ...was, ...own }, line).record
        if (isSame(merged, line)) continue
        Object.assign(line, merged, { rowStatus: line.rowStatus ?? 'upd' })
      } else if (line.id) line.rowStatus = 'del'
      else {
        bill.lines = bill.lines.filter((other) => other !== line)
        bill.totalCount--
      }
      bill.totalQty = FLOAT_CALC.add(bill.totalQty, (typed ? qtyOf(line) : 0) - before)
      bill.isDtlModify = true
    }
    const later = held.filter((line) => !sent.some(same(line)))
    holdGoods(bill, later)
  }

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

    /**
     * Before it is loaded anew. Answers how to put the changes back, and whether there are any. `sent` are those that have
     * gone out before: he may have changed them since.
     */
    take() {
      const [typedHeader, shownHeader, before] = [copy(bill.header), header, lines]
      const changed = bill.lines.filter((line) => line.id && line.rowStatus).map((line) => ({ ...line }))
      const held = bill.kind.merge ? copy(bill.lines.filter((line) => !line.id && line.rowStatus === 'add')) : []
      const hasHeader = bill.isModify
      const [takenOff, codes] = [bill.delUniqueIdData, codeIds()]
      lines = new Map()
      return (sent: LineChanges = {}) => {
        if (!bill.isModifiable) return false
        if (hasHeader) {
          const { record } = merge<BillHeader>(shownHeader, typedHeader, bill.header)
          bill.isModify = !isSame(record, bill.header)
          bill.header = record as H
        }
        for (const typed of changed) {
          const line = bill.lines.find(({ id }) => id === typed.id)
          const out = sent.upd?.find(({ id }) => id === typed.id)
          const was = out && line && qtyOf(out) === qtyOf(line) ? out : before.get(typed.id)
          if (!was || !line) continue
          const { rowStatus, originQty: _qty, originAmount: _amount, ...own } = typed
          const qty = qtyOf(line)
          const merged = rowStatus === 'del' ? line : merge<Partial<BillLine>>(was, { ...was, ...own }, line).record
          if (rowStatus !== 'del' && isSame(merged, line)) continue
          Object.assign(line, merged, { rowStatus })
          bill.totalQty = FLOAT_CALC.add(bill.totalQty, (rowStatus === 'del' ? 0 : qtyOf(line)) - qty)
          bill.isDtlModify = true
        }
        // Without them a line would have more codes than pieces. What a colleague has taken off as well is gone.
        const left = codeIds()
        bill.delUniqueIdData = takenOff.filter(({ id }) => left.has(id) || !codes.has(id))
        putBackHeld(held, (bill.kind.merge && sent.add) || [])
        return bill.isModify || bill.isDtlModify
      }
    },
  }
}
