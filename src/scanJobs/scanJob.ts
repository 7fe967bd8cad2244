import { computed, reactive, ref, shallowReactive, shallowRef } from 'vue'
import { isOpen } from '@/changes'
import {
  clearScanCounts,
  clearScanWork,
  holding,
  noteScanJob,
  scanJobOf,
  scanLinesOf,
  storeScanCounts,
  storeScanLines,
  type CountChange,
  type CountedRow,
  type JobNote,
} from '@/localdb'
import { loadCodeRules, type CodeRules } from '@/scan'
import { kept } from '@/store'
import { fetchLines } from './fetchLines'
import type { CountedLine, ScanKind, ScanLine, SourceBill } from './kind'
import {
  changesOf,
  countIn,
  doubtsOf,
  keyOf,
  looseIn,
  partsOf,
  piecesOf,
  spreadOver,
  storedLine,
  withoutExcess,
  type Doubt,
  type Part,
} from './lines'
import { writeAtOnce, writeInBatches, writeLeftCounts } from './writers'

/** One bill that is scanned: its lines, what was counted of them, and what became of the counts. */
export function createScanJob(kind: ScanKind, bill: SourceBill) {
  const { work } = kind
  /** As the bill has them. */
  let ofBill: ScanLine[] = []
  /** Those, and what was counted before the bill lost it. */
  const lines = shallowRef<ScanLine[]>([])
  /** What was counted, by line. */
  const parts = shallowReactive(new Map<string, Part[]>())
  const isReady = ref(false)
  /** Why its lines aren't there. */
  const failed = shallowRef<unknown>()
  const note = reactive<JobNote>({ linesOf: '', submission: '', billCode: '' })
  /** The lines are those of before: there was nobody to ask for new ones. */
  const isOld = ref(false)
  /** What the bill lacked when the counts went out that nobody has confirmed. */
  const openBefore = ref(0)
  /** What the clerk has to decide: the last submission may have been booked. */
  const doubts = shallowRef<Doubt[]>([])
  const counted = ref(0)
  const writer = kind.isLong ? writeInBatches(work, bill.id, current) : writeAtOnce(work, bill.id)
  const stamp = JSON.stringify([bill.checkTime, bill.businessStatus, bill.qty])

  const countOf = ({ key }: ScanLine) => countIn(parts.get(key))
  const codesOf = ({ key }: ScanLine) => parts.get(key)?.flatMap(({ codes }) => codes) ?? []
  const wantedOf = (line: ScanLine) => (kind.isReview ? line.pickQty : line.qty)

  const stored = () => scanLinesOf(work, bill.id).then((rows) => rows.map(storedLine))

  async function submitted(submission: JobNote['submission'], billCode = '') {
    // What is still open is told by the lines that the counts went out against.
    if (submission === 'sent' && note.submission === 'sent') await storeScanLines(work, bill.id, ofBill, '')
    // The bill no longer stands as its lines say.
    const changes = { submission, billCode, linesOf: '' }
    await noteScanJob(work, bill.id, changes)
    Object.assign(note, changes)
  }

  /** The lines of the bill as it stands now. */
  async function readLines(own: readonly CountedRow[], isFresh: boolean): Promise<ScanLine[]> {
    isOld.value = false
    doubts.value = []
    if (!isFresh && kind.isLong && bill.checkTime && note.linesOf === stamp && !note.submission) return stored()
    try {
      const fetched = await fetchLines(kind, bill.id)
      if (note.submission === 'sent') {
        const before = await stored()
        openBefore.value = piecesOf(before)
        doubts.value = doubtsOf(before, fetched, partsOf(before, own, []).parts)
        return fetched
      }
      await storeScanLines(work, bill.id, fetched, stamp)
      note.linesOf = stamp
      return fetched
    } catch (error) {
      if (!isOpen(error) || !note.linesOf || note.submission) throw error
      isOld.value = true
      return stored()
    }
  }

  function showCounts({ counts, codes }: Omit<Awaited<ReturnType<typeof scanJobOf>>, 'note'>) {
    parts.clear()
    // What was submitted belongs to its bill: whoever goes on begins at zero.
    const found = partsOf(ofBill, note.submission === 'done' ? [] : counts, codes)
    for (const [key, own] of found.parts) parts.set(key, own)
    lines.value = found.strays.length ? [...ofBill, ...found.strays] : ofBill
    counted.value = lines.value.reduce((sum, line) => sum + countOf(line), 0)
  }

  /** Codes that come in meanwhile wait for it. */
  let loading: Promise<void> | undefined
  let held: number | undefined

  async function read(isFresh: boolean) {
    failed.value = undefined
    try {
      if (held !== undefined) await catchUp()
      await writer.flush()
      await writeLeftCounts()
      held = await holding()
      const done = await scanJobOf(work, bill.id)
      Object.assign(note, done.note)
      ofBill = await readLines(done.counts, isFresh)
      showCounts(done)
      isReady.value = true
    } catch (error) {
      isReady.value = false
      failed.value = error
      throw error
    }
  }

  /**
   * Once this window had to let go of the database, another may have counted: its pieces are not to be written over. What
   * isn't written yet comes on top of them.
   */
  async function current(changes: CountChange[]): Promise<CountChange[]> {
    const now = await holding()
    if (now === held) return changes
    const { note: noted, counts, codes } = await scanJobOf(work, bill.id)
    const rows = new Map(counts.map((row) => [keyOf(row), row]))
    const changed = changes.map((change) => {
      const { line, code, isGone } = change
      const row = rows.get(keyOf(line)) ?? { ...line, count: 0 }
      rows.set(keyOf(line), row)
      row.count += isGone ? -1 : 1
      if (code && !isGone) codes.push({ ...line, code })
      return { ...change, count: row.count }
    })
    Object.assign(note, noted)
    showCounts({ counts: [...rows.values()].filter(({ count }) => count > 0), codes })
    held = now
    return changed
  }
  async function catchUp() {
    if ((await holding()) === held) return
    await writer.flush()
    await current([])
  }

  let hasChanged = false
  function show(line: ScanLine, now: Part[]) {
    hasChanged = true
    counted.value += countIn(now) - countOf(line)
    parts.set(line.key, now)
  }

  /** Puts other pieces in place of a line's own, all or none. */
  async function replace(line: ScanLine, now: Part[]) {
    await writer.flush()
    const before = parts.get(line.key) ?? []
    await storeScanCounts(work, bill.id, [...changesOf(line, before, true), ...changesOf(line, now, false)])
    show(line, now)
  }

  /** How the chain's codes and batches are made. What can't be learnt is asked for again. */
  let rules: Promise<CodeRules> | undefined
  const codeRules = () =>
    (rules ??= loadCodeRules(Number(kept.ouId.get()) || 0).catch((error: unknown) => {
      rules = undefined
      throw error
    }))

  const excess = () => lines.value.filter((line) => countOf(line) > wantedOf(line))

  return {
    kind,
    bill,
    lines,
    isReady,
    failed,
    note,
    isOld,
    openBefore,
    counted,
    countOf,
    codesOf,
    wantedOf,
    partsOf: ({ key }: ScanLine) => parts.get(key) ?? [],
    codeRules,
    /** Long bills serve again as they came, unless `isFresh`. */
    load: (isFresh = false) => (loading = read(isFresh)),
    loaded: () => loading?.catch(() => {}),
    catchUp,
    total: computed(() => lines.value.reduce((sum, line) => sum + wantedOf(line), 0)),
    flush: writer.flush,
    close: writer.close,
    /** Whether anything was counted since somebody asked. */
    takeChanged() {
      const before = hasChanged
      hasChanged = false
      return before
    },

    /** One piece more or less, with the code that it alone has, and its batch. What can't be stored doesn't count. */
    async change(line: ScanLine, by: 1 | -1, { code = '', batchNo = '' } = {}) {
      await catchUp()
      if (note.submission === 'done') await clear()
      const before = parts.get(line.key) ?? []
      const own = by > 0 ? { batchNo: line.batchNo || batchNo } : looseIn(before, { code, batchNo })!
      const part = before.find((other) => other.batchNo === own.batchNo) ?? { ...own, count: 0, codes: [] }
      const codes = part.codes.filter((other) => other !== code)
      const now = { ...part, count: part.count + by, codes: code && by > 0 ? [...codes, code] : codes }
      show(line, [...before.filter((other) => other !== part), ...(now.count ? [now] : [])])
      try {
        await writer.write({
          line: { ...line, batchNo: part.batchNo },
          count: now.count,
          code: code || undefined,
          isGone: by < 0,
        })
      } catch (error) {
        show(line, before)
        throw error
      }
    },

    /** Spreads a line's pieces over batches. */
    async setBatches(line: ScanLine, chosen: Omit<Part, 'codes'>[]) {
      await catchUp()
      await replace(line, spreadOver(chosen, parts.get(line.key) ?? []))
    },

    /** Lines of which more was counted than the bill wants by now. */
    excess,
    /** They have been taken out again. */
    async takeOutExcess() {
      for (const line of excess()) {
        await replace(line, withoutExcess(parts.get(line.key) ?? [], wantedOf(line)))
      }
    },

    doubts,
    /** The clerk has said whether the last submission was booked. */
    async decide(isBooked: boolean) {
      doubts.value = []
      await submitted(isBooked ? 'done' : '')
      await storeScanLines(work, bill.id, ofBill, stamp)
      note.linesOf = stamp
      if (isBooked) forgetCounts()
    },

    clear,
    async clearAll() {
      await clear()
      await clearScanWork(work)
    },
    /** The counts are on their way, and have become a bill, or not. */
    submitted,
    countedLines: (): CountedLine[] =>
      lines.value.flatMap(({ skuId, productId, unitId, key }) =>
        (parts.get(key) ?? []).map(({ batchNo, count, codes }) => ({
          skuId,
          productId,
          unitId,
          batchNo,
          qty: count,
          codes: codes.slice(0, count),
        })),
      ),
  }

  async function clear() {
    await writer.flush().catch(() => {})
    await clearScanCounts(work, bill.id)
    Object.assign(note, { submission: '', billCode: '' })
    forgetCounts()
    hasChanged = true
  }

  function forgetCounts() {
    parts.clear()
    lines.value = ofBill
    counted.value = 0
  }
}

export type ScanJob = ReturnType<typeof createScanJob>
