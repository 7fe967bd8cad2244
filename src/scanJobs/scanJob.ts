import { computed, ref, shallowRef } from 'vue'
import type { Translate } from '@/api'
import { orNothing, useSeen } from '@/changes'
import { FLOAT_CALC, oneByOne, loadOnce, patch } from '@/common'
import { timesClosed, type CountedScan } from '@/localdb'
import { loadCodeRules } from '@/scan'
import { kept } from '@/store'
import { linesOfBill } from './billLines'
import { clearScanCounts, clearScanWork, scanJobOf, storeScanCounts, type CountChange } from './jobTables'
import type { ScanKind, ScanLine, SourceBill } from './kind'
import { changesOf, keyOf, looseIn, nameOf, partsOf, spreadOver, withoutExcess, type Part } from './lines'
import { createTally } from './tally'
import { writeAtOnce, writeInBatches, writeLeftCounts } from './writers'

/** One bill that is scanned: its lines, what was counted of them, and the outcome of the counts. */
export function createScanJob(kind: ScanKind, bill: SourceBill) {
  const { work } = kind
  const billLines = linesOfBill(kind, bill)
  const { note } = billLines
  const tally = createTally()
  const { lines, countOf } = tally
  const isReady = ref(false)
  /** Why its lines couldn't be loaded. */
  const failed = shallowRef<unknown>()
  const writer = kind.isLong ? writeInBatches(work, bill.id, current) : writeAtOnce(work, bill.id)

  /**
   * The number of pieces that were already counted in the bill's own form, and must not be scanned again. Undefined
   * while unknown.
   */
  const received = ref<number>()
  async function readReceived() {
    try {
      received.value = (kind.closes && (await orNothing(kind.closes.received(bill.id)))) ?? 0
    } catch (error) {
      console.error(error)
      received.value = undefined
    }
  }

  const wantedOf = (line: ScanLine) => (kind.isReview ? line.pickQty : line.qty)
  /** Lines of which more was counted than the bill wants by now. */
  const excess = () => lines.value.filter((line) => countOf(line) > wantedOf(line))

  /** The quantities on the bill, as its user has seen them: own scans are no change of these. */
  const seen = useSeen((scanLines: readonly ScanLine[]) =>
    scanLines.map((line) => ({ key: line.key, label: nameOf(line), text: String(wantedOf(line)) })),
  )
  let isSeen = false

  const showCounts = ({ counts, codes }: Omit<Awaited<ReturnType<typeof scanJobOf>>, 'note'>) =>
    // Submitted counts belong to their bill: further counting begins at zero.
    tally.show(billLines.now(), partsOf(billLines.now(), note.submission === 'done' ? [] : counts, codes))

  /** Codes scanned while the job is loading wait for this. */
  let loading: Promise<void> | undefined
  let timesClosedBefore: number | undefined

  async function read(isFresh: boolean) {
    failed.value = undefined
    try {
      if (timesClosedBefore !== undefined) await catchUp()
      await writer.flush()
      await writeLeftCounts()
      timesClosedBefore = await timesClosed()
      const storedJob = await scanJobOf(work, bill.id)
      patch(note, storedJob.note)
      await Promise.all([
        billLines.read(storedJob.counts, isFresh || storedJob.note.submission === 'done'),
        readReceived(),
      ])
      if (!isSeen) seen.show(billLines.now())
      // A long bill takes a while to render, so that begins in a task of its own.
      if (billLines.now().length > 300) await new Promise((resolve) => setTimeout(resolve))
      showCounts(storedJob)
      isSeen = isReady.value = true
    } catch (error) {
      isReady.value = false
      failed.value = error
      throw error
    }
  }

  /**
   * Another window may have counted since this one released the database. Its pieces must not be overwritten, so
   * unwritten changes are added to them.
   */
  async function current(changes: CountChange[]): Promise<CountChange[]> {
    const timesClosedNow = await timesClosed()
    if (timesClosedNow === timesClosedBefore) return changes
    const { note: storedNote, counts, codes } = await scanJobOf(work, bill.id)
    const rows = new Map(counts.map((row) => [keyOf(row), row]))
    const updatedChanges = changes.map((change) => {
      const { line, code, isGone } = change
      const row = rows.get(keyOf(line)) ?? { ...line, count: 0 }
      rows.set(keyOf(line), row)
      row.count += isGone ? -1 : 1
      if (code && !isGone) codes.push({ ...line, code })
      return { ...change, count: row.count }
    })
    patch(note, storedNote)
    showCounts({ counts: [...rows.values()].filter(({ count }) => count > 0), codes })
    timesClosedBefore = timesClosedNow
    return updatedChanges
  }
  async function catchUp() {
    if ((await timesClosed()) === timesClosedBefore) return
    await writer.flush()
    await current([])
  }

  /** Changes of the counts, one by one: each is based on the pieces that the last one has left. */
  const inTurn = oneByOne()

  /** Puts other pieces in place of a line's own, all or none. */
  async function replace(line: ScanLine, newParts: Part[]) {
    await writer.flush()
    const partsBefore = tally.of(line)
    await storeScanCounts(work, bill.id, [...changesOf(line, partsBefore, true), ...changesOf(line, newParts, false)])
    tally.change(line, newParts)
  }

  async function clear() {
    await writer.flush().catch(() => {})
    await clearScanCounts(work, bill.id)
    patch(note, { submission: '', billCode: '' })
    tally.clear(billLines.now())
  }

  /** How the chain's codes and batches are made. */
  const codeRules = loadOnce(() => loadCodeRules(Number(kept.ouId.get()) || 0))

  return {
    kind,
    bill,
    /** The name under which scanned codes are stored until the job's scan page has counted them. */
    codesName: `scanJob/${work}/${bill.id}`,
    lines,
    received,
    isReady,
    failed,
    note,
    isOld: billLines.isOld,
    isClosed: billLines.isClosed,
    openBefore: billLines.openBefore,
    doubts: billLines.doubts,
    submitted: billLines.submitted,
    counted: tally.counted,
    countedLines: tally.countedLines,
    takeChanged: tally.takeChanged,
    countOf,
    hasCodes: tally.hasCodes,
    codesOf: (line: ScanLine) => tally.of(line).flatMap(({ codes }) => codes),
    partsOf: tally.of,
    wantedOf,
    total: computed(() => lines.value.reduce((sum, line) => FLOAT_CALC.add(sum, wantedOf(line)), 0)),
    excess,
    codeRules,
    /** The stored lines of long bills are reused unless `isFresh`. */
    load: (isFresh = false) => (loading = read(isFresh)),
    loaded: () => loading?.catch(() => {}),
    catchUp,
    flush: writer.flush,
    written: writer.written,
    close: writer.close,

    /**
     * Adds or removes one piece, with its unique code, if it has one, and its batch. A change that can't be stored
     * doesn't count.
     */
    change: (
      line: ScanLine,
      by: 1 | -1,
      { code = '', batchNo = '', scan }: { code?: string; batchNo?: string; scan?: CountedScan } = {},
    ) =>
      inTurn(async () => {
        await catchUp()
        if (note.submission === 'done') await clear()
        const partsBefore = tally.of(line)
        const batch = by > 0 ? { batchNo: line.batchNo || batchNo || '' } : looseIn(partsBefore, { code, batchNo })!
        const part = partsBefore.find((other) => other.batchNo === batch.batchNo) ?? { ...batch, count: 0, codes: [] }
        const codes = part.codes.filter((other) => other !== code)
        const newPart = { ...part, count: part.count + by, codes: code && by > 0 ? [...codes, code] : codes }
        tally.change(line, [...partsBefore.filter((other) => other !== part), ...(newPart.count ? [newPart] : [])])
        try {
          await writer.write({
            line: { ...line, batchNo: part.batchNo },
            count: newPart.count,
            code: code || undefined,
            isGone: by < 0,
            scan,
          })
        } catch (error) {
          tally.change(line, partsBefore)
          throw error
        }
      }),

    /** Spreads a line's pieces over batches. `chooseBatches` gets the current pieces, and returns the new batches. */
    setBatches: (line: ScanLine, chooseBatches: (parts: readonly Part[]) => Omit<Part, 'codes'>[]) =>
      inTurn(async () => {
        await catchUp()
        const before = tally.of(line)
        await replace(line, spreadOver(chooseBatches(before), before))
      }),

    /** Takes the surplus off the counts, once the pieces are out of the box again. */
    takeOutExcess: () =>
      inTurn(async () => {
        for (const line of excess()) await replace(line, withoutExcess(tally.of(line), wantedOf(line)))
      }),

    /** The user has been told about these lines in another message. */
    markRead: (lines: readonly ScanLine[]) =>
      seen.markRead(
        billLines.now(),
        lines.map(({ key }) => key),
      ),

    /**
     * Whether the counts may be submitted to the bill as it was last loaded. Shows what differs from what the user has
     * seen.
     */
    accepts: (step: string, t: Translate) => seen.accepts(billLines.now(), step, t),

    /** The clerk has said whether the last submission was booked. */
    async decide(isBooked: boolean) {
      seen.markRead(
        billLines.now(),
        billLines.doubts.value.map(({ line }) => line.key),
      )
      await billLines.decide(isBooked)
      if (isBooked) tally.clear(billLines.now())
    },

    clear,
    async clearAll() {
      await clear()
      await clearScanWork(work)
    },
  }
}

export type ScanJob = ReturnType<typeof createScanJob>
