import { showError } from '@/api'
import { isSame, merge, useTyped } from '@/changes'
import { FLOAT_CALC, patch } from '@/common'
import type { Bill, BillHeader } from '../kind'
import type { BillLine, LineChanges } from '../../lines/line'
import { addUnsaved, isSameGoods } from '../../lines/addUnsaved'
import { savedCodes } from '../../lines/uniqueCodes'
import { unwatched } from '../../lines/unwatched'

/** Of a bill with more lines only the changed ones are kept for a reload: to write all of them would hold up the screen. */
const mostKept = 200

/** Taken as a whole: the town of one user above the street of another would be a place that doesn't exist. */
const addressFields = ['adAreaLevel1', 'adAreaLevel2', 'adAreaLevel3', 'completeAddress']

const copy = <T>(value: T): T => JSON.parse(JSON.stringify(value))
const byId = (lines: BillLine[]) => new Map(lines.filter(({ id }) => id).map((line) => [line.id, { ...line }]))

/** The user's changes, and the bill as it was before them. */
interface Changes<H> extends Pick<Bill, 'lines' | 'isModify' | 'delUniqueIdData'> {
  header: H
  began: { header: H; lines: BillLine[] }
}

/**
 * Keeps the unsaved changes of a bill. They outlive a reload of the page, and are put back once the bill is loaded
 * again. A colleague's changes stay, but where both users have changed the same field, this user's value wins.
 */
export function useOwnChanges<H extends BillHeader>(bill: Bill<H>) {
  const { qtyKey, codesKey, savedWhole } = bill.kind
  const qtyOf = (line: BillLine) => Number(line[qtyKey] || 0)
  /** The bill as it was shown, without the changes. */
  let header = copy(bill.header)
  let lines = new Map<number, BillLine>()

  function heldNow() {
    const { id, draft, header: now, isModify, isDtlModify, delUniqueIdData } = bill
    // `savedAmount` is stored as `amount`, because devices may still hold changes from versions that called it so.
    const { totalCount, totalQty, savedQty, savedAmount: amount, totals } = bill
    const all = unwatched(bill.lines)
    const changedLines = all.filter((line) => line.rowStatus)
    const isPart = all.length > mostKept
    const sums = { totalCount, totalQty, savedQty, totals, amount }
    const began = { header, lines: changedLines.flatMap((line) => lines.get(line.id) ?? []) }
    const kept = { lines: isPart ? changedLines : all, isPart }
    return { id, draft, header: now, ...kept, ...sums, isModify, isDtlModify, delUniqueIdData, began }
  }
  /** Changes from before a reload, which wait for the rest of their bill. */
  let waitingChanges: ReturnType<typeof heldNow> | undefined
  const typed = useTyped({
    about: 'address',
    held: () => waitingChanges ?? (bill.isModify || bill.isDtlModify ? heldNow() : undefined),
    sign: () => [bill.isModify, bill.isDtlModify, bill.lines.length, bill.totalQty, { ...bill.header }],
    t: bill.t,
    part: 'bill ',
  })

  /** Restores the bill as it was before a reload. Returns whether that was possible without loading it. */
  function takeUp(storedChanges: ReturnType<typeof typed.takeOwn>) {
    if (storedChanges?.isPart && storedChanges.id) waitingChanges = storedChanges
    if (!storedChanges || waitingChanges) return false
    const { began, amount, isPart: _isPart, ...held } = storedChanges
    patch(bill, held, { savedAmount: amount ?? 0, version: 1 })
    header = copy(began.header)
    // Each changed line keeps its place, and is replaced by the line as it was before.
    lines = byId([...unwatched(bill.lines), ...began.lines])
    return true
  }

  function changeQty(by: number) {
    bill.totalQty = FLOAT_CALC.add(bill.totalQty, by)
    bill.isDtlModify = true
  }

  /** Applies what the user has typed into a line to the line as it is now. */
  function layOver(line: BillLine, baseLine: BillLine, typedLine: BillLine) {
    const qtyBefore = qtyOf(line)
    const { id: _id, rowStatus: _status, originQty: _qty, originAmount: _amount, ...typedFields } = typedLine
    const merged = merge<Partial<BillLine>>(baseLine, { ...baseLine, ...typedFields }, line).record
    if (isSame(merged, line)) return
    patch(line, merged, { rowStatus: line.rowStatus ?? 'upd' })
    changeQty(FLOAT_CALC.subtract(qtyOf(line), qtyBefore))
  }
  function takeOff(line: BillLine) {
    changeQty(-qtyOf(line))
    if (line.id) line.rowStatus = 'del'
    else {
      bill.lines = bill.lines.filter((other) => other !== line)
      bill.totalCount--
    }
  }

  /** Restores lines without an id, as bills that are saved whole have them. Sent ones are on the bill by now. */
  function putBackNew(newLines: BillLine[], sentLines: BillLine[]) {
    const isSameAs = (one: BillLine) => (other: BillLine) => isSameGoods(one, other) && other.rowStatus !== 'del'
    for (const sentLine of sentLines) {
      const [typedLine, line] = [newLines.find(isSameAs(sentLine)), bill.lines.find(isSameAs(sentLine))]
      if (line && typedLine) layOver(line, sentLine, typedLine)
      else if (line) takeOff(line)
    }
    addUnsaved(
      bill,
      newLines.filter((line) => !sentLines.some(isSameAs(line))),
    )
  }

  /** Loads missing lines: a changed one may stand far down a long bill. */
  async function loadLines(ids: number[]) {
    const isMissing = (id: number) => !bill.lines.some((line) => line.id === id)
    if (ids.some(isMissing)) await bill.loadAll().catch(showError)
  }

  const codesOf = (those: BillLine[]) =>
    new Set(those.flatMap((line) => savedCodes(line, codesKey)).map((code) => code.id))

  /** Applies the changes to the reloaded bill. Returns whether there are any. */
  async function putBack(
    { header: typedHeader, lines: changedLines, isModify, delUniqueIdData, began }: Changes<H>,
    codes: Set<number>,
    sent: LineChanges = {},
  ) {
    if (!bill.isModifiable) return false
    if (isModify) {
      const { record } = merge<BillHeader>(began.header, typedHeader, bill.header, [addressFields])
      bill.isModify = !isSame(record, bill.header)
      bill.header = record as H
    }
    const linesWithId = changedLines.filter((line) => line.id && line.rowStatus)
    const shownById = byId(began.lines)
    await loadLines(linesWithId.map(({ id }) => id))
    for (const typedLine of linesWithId) {
      const line = bill.lines.find(({ id }) => id === typedLine.id)
      const sentLine = sent.upd?.find(({ id }) => id === typedLine.id)
      const baseLine = sentLine && line && qtyOf(sentLine) === qtyOf(line) ? sentLine : shownById.get(typedLine.id)
      if (!baseLine || !line) continue
      if (typedLine.rowStatus === 'del') takeOff(line)
      else layOver(line, baseLine, typedLine)
    }
    // Codes that this user has taken off are taken off again, except those that a colleague has already taken off.
    const codesLeft = codesOf(bill.lines)
    bill.delUniqueIdData = delUniqueIdData.filter(({ id }) => !id || codesLeft.has(id) || !codes.has(id))
    if (savedWhole)
      putBackNew(
        changedLines.filter((line) => !line.id && line.rowStatus === 'add'),
        sent.add ?? [],
      )
    return bill.isModify || bill.isDtlModify
  }

  return {
    /** Puts back the changes that this window has left; `resume` offers those of another window too. */
    takeOwn: () => takeUp(typed.takeOwn()),
    resume: async () => takeUp(await typed.resume()),

    /** The bill without the changes. */
    baseBill: () => ({ header, lines: [...lines.values()], totalQty: bill.savedQty }),

    /** The bill, or more of its lines, has been loaded. */
    noteLoaded(more?: BillLine[]) {
      if (!bill.isModify) header = copy(bill.header)
      if (!more) lines = new Map()
      for (const [id, line] of byId(more ?? unwatched(bill.lines))) lines.set(id, line)
    },

    isWaiting: () => !!waitingChanges,
    /** Puts back the changes that have waited for their bill. Returns whether there are any. */
    async putBackLeft() {
      if (!waitingChanges) return false
      const left = waitingChanges
      const hasAny = await putBack(left, codesOf(left.began.lines))
      waitingChanges = undefined
      return hasAny
    },

    /**
     * Called before the bill is reloaded. Returns a function that puts the changes back, and returns whether there are
     * any. Its `sent` are changes that were sent earlier: they may have been edited since.
     */
    take() {
      const { isModify, delUniqueIdData } = bill
      const changedLines = copy(bill.lines.filter((line) => line.rowStatus))
      const began = { header, lines: changedLines.flatMap((line) => lines.get(line.id) ?? []) }
      const changes = { header: copy(bill.header), lines: changedLines, isModify, delUniqueIdData, began }
      const codes = codesOf(bill.lines)
      return (sent?: LineChanges) => putBack(changes, codes, sent)
    },
  }
}
