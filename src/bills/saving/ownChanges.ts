import type { Ref } from 'vue'
import { showError } from '@/api'
import { isSame, merge, useTyped } from '@/changes'
import { FLOAT_CALC } from '@/common'
import { writeAhead } from '@/platform'
import type { Bill, BillHeader } from '../kind'
import type { BillLine, LineChanges } from '../line'
import { firm } from '../lines/firm'
import { holdGoods } from '../lines/holdGoods'
import { savedCodes } from '../lines/uniqueCodes'
import { unwatched } from '../lines/unwatched'

const copy = <T>(value: T): T => JSON.parse(JSON.stringify(value))

/**
 * What a user has changed on a bill and not saved. It outlives a reload of the page, and stands on the bill again after that
 * had to be loaded anew: what a colleague has changed stays, and where both have changed the same the user's own holds.
 * `amount` is what the bill came to when it was loaded.
 */
export function useOwnChanges<H extends BillHeader>(bill: Bill<H>, amount: Ref<number>) {
  const { qtyKey, codesKey, merge: isSavedWhole } = bill.kind
  const qtyOf = (line: BillLine) => Number(line[qtyKey] || 0)
  /** The bill as it was shown, without the changes. */
  let header = copy(bill.header)
  let lines = new Map<number, BillLine>()

  const typed = useTyped({
    held() {
      const { id, header: now, totalCount, totalQty, savedQty, totals, isModify, isDtlModify, delUniqueIdData } = bill
      if (!isModify && !isDtlModify) return undefined
      const there = unwatched(bill.lines)
      const sums = { totalCount, totalQty, savedQty, totals, amount: amount.value }
      const began = { header, lines: there.flatMap((line) => (line.rowStatus && lines.get(line.id)) || []) }
      return { id, header: now, lines: there.map(firm), ...sums, isModify, isDtlModify, delUniqueIdData, began }
    },
    sign: () => [bill.isModify, bill.isDtlModify, bill.lines.length, bill.totalQty, { ...bill.header }],
    t: bill.t,
    part: 'bill ',
  })

  /** The bill stands there again as it was before a reload. Answers whether there was anything. */
  function takeUp(left: ReturnType<typeof typed.own>) {
    if (!left) return false
    const { began, amount: sum, ...held } = left
    Object.assign(bill, held, { version: 1 })
    amount.value = sum ?? 0
    header = copy(began.header)
    const same = unwatched(bill.lines).filter((line) => line.id && !line.rowStatus)
    lines = new Map([...same.map(firm), ...began.lines].map((line) => [line.id, line]))
    return true
  }

  function changeQty(by: number) {
    bill.totalQty = FLOAT_CALC.add(bill.totalQty, by)
    bill.isDtlModify = true
  }

  /** Lays what was typed into a line over the line as it is by now. */
  function layOver(line: BillLine, was: BillLine, typedLine: BillLine) {
    const before = qtyOf(line)
    const { id: _id, rowStatus: _status, originQty: _qty, originAmount: _amount, ...own } = typedLine
    const merged = merge<Partial<BillLine>>(was, { ...was, ...own }, line).record
    if (isSame(merged, line)) return
    Object.assign(line, merged, { rowStatus: line.rowStatus ?? 'upd' })
    changeQty(qtyOf(line) - before)
  }
  function takeOff(line: BillLine) {
    changeQty(-qtyOf(line))
    if (line.id) line.rowStatus = 'del'
    else {
      bill.lines = bill.lines.filter((other) => other !== line)
      bill.totalCount--
    }
  }

  /** Lines without an id, as a bill holds them that is saved whole. What of them was sent stands on it by now. */
  function putBackNew(own: BillLine[], sent: BillLine[]) {
    const same = (one: BillLine) => (other: BillLine) => other.skuId === one.skuId && other.rowStatus !== 'del'
    for (const was of sent) {
      const [typedLine, line] = [own.find(same(was)), bill.lines.find(same(was))]
      if (line && typedLine) layOver(line, was, typedLine)
      else if (line) takeOff(line)
    }
    holdGoods(
      bill,
      own.filter((line) => !sent.some(same(line))),
    )
  }

  /** A changed line may stand far down a long bill. */
  async function loadLines(ids: number[]) {
    const isMissing = (id: number) => !bill.lines.some((line) => line.id === id)
    try {
      while (ids.some(isMissing) && bill.lines.length < bill.totalCount) {
        const { length } = bill.lines
        await bill.loadDtlData()
        if (bill.lines.length === length) return
      }
    } catch (error) {
      showError(error)
    }
  }

  const codeIds = () => new Set(bill.lines.flatMap((line) => savedCodes(line, codesKey)).map((code) => code.id))

  return {
    /** What this window has left, and what another one has: that is offered first. */
    takeOwn: () => takeUp(typed.own()),
    resume: async () => takeUp(await typed.resume()),

    /** The bill without the changes. */
    shown: () => ({ header, lines: [...lines.values()], totalQty: bill.savedQty }),

    /** The bill has come, or more of its lines. */
    came(more?: BillLine[]) {
      if (!bill.isModify) header = copy(bill.header)
      if (!more) lines = new Map()
      const same = (more ?? unwatched(bill.lines)).filter((line) => line.id && !line.rowStatus).map(firm)
      for (const line of same) lines.set(line.id, line)
      writeAhead(same)
    },

    /**
     * Before the bill is loaded anew. Answers how to put the changes back, and whether there are any. `sent` are those that
     * have gone out before: they may have been changed since.
     */
    take() {
      const [typedHeader, shownHeader, shownLines] = [copy(bill.header), header, lines]
      const changed = bill.lines.filter((line) => line.id && line.rowStatus).map((line) => ({ ...line }))
      const added = isSavedWhole ? copy(bill.lines.filter((line) => !line.id && line.rowStatus === 'add')) : []
      const { isModify: hasHeader, delUniqueIdData: takenOff } = bill
      const codes = codeIds()
      return async (sent: LineChanges = {}) => {
        if (!bill.isModifiable) return false
        if (hasHeader) {
          const { record } = merge<BillHeader>(shownHeader, typedHeader, bill.header)
          bill.isModify = !isSame(record, bill.header)
          bill.header = record as H
        }
        await loadLines(changed.map(({ id }) => id))
        for (const typedLine of changed) {
          const line = bill.lines.find(({ id }) => id === typedLine.id)
          const out = sent.upd?.find(({ id }) => id === typedLine.id)
          const was = out && line && qtyOf(out) === qtyOf(line) ? out : shownLines.get(typedLine.id)
          if (!was || !line) continue
          if (typedLine.rowStatus === 'del') takeOff(line)
          else layOver(line, was, typedLine)
        }
        // Without them a line would have more codes than pieces. What a colleague has taken off as well is gone.
        const left = codeIds()
        bill.delUniqueIdData = takenOff.filter(({ id }) => left.has(id) || !codes.has(id))
        putBackNew(added, (isSavedWhole && sent.add) || [])
        return bill.isModify || bill.isDtlModify
      }
    },
  }
}
