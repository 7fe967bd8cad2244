import { computed, reactive, ref, shallowReactive, shallowRef } from 'vue'
import { isOpen } from '@/changes'
import {
  clearScanCounts,
  clearScanWork,
  noteScanJob,
  scanJobOf,
  scanLinesOf,
  storeScanLines,
  type JobNote,
} from '@/localdb'
import { fetchLines } from './fetchLines'
import type { CountedLine, ScanKind, ScanLine, SourceBill } from './kind'
import { doubtsOf, keyOf, piecesOf, storedLine, type Doubt } from './lines'
import { writeAtOnce, writeInBatches, writeLeftCounts } from './writers'

/** One bill that is scanned: its lines, what was counted of them, and what became of the counts. */
export function createScanJob(kind: ScanKind, bill: SourceBill) {
  const { work } = kind
  const lines = shallowRef<ScanLine[]>([])
  const counts = shallowReactive(new Map<string, number>())
  /** Codes of single pieces, in the order of their scans, by line. */
  const codes = shallowReactive(new Map<string, string[]>())
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const note = reactive<JobNote>({ linesOf: '', submission: '', billCode: '' })
  /** The lines are those of before: there was no network to ask for new ones. */
  const isOld = ref(false)
  /** What the bill lacked when the counts went out that nobody has confirmed. */
  const openBefore = ref(0)
  /** What the clerk has to decide: the last submission may have been booked. */
  const doubts = shallowRef<Doubt[]>([])
  const counted = ref(0)
  const writer = (kind.isLong ? writeInBatches : writeAtOnce)(work, bill.id)
  const stamp = JSON.stringify([bill.checkTime, bill.businessStatus, bill.qty])

  const countOf = ({ key }: ScanLine) => counts.get(key) ?? 0
  const wantedOf = (line: ScanLine) => (kind.isReview ? line.pickQty : line.qty)

  const stored = () => scanLinesOf(work, bill.id).then((rows) => rows.map(storedLine))

  async function submitted(submission: JobNote['submission'], billCode = '') {
    // What is still open is told by the lines that the counts went out against.
    if (submission === 'sent' && note.submission === 'sent') await storeScanLines(work, bill.id, lines.value, '')
    // The bill no longer stands as its lines say.
    const changes = { submission, billCode, linesOf: '' }
    await noteScanJob(work, bill.id, changes)
    Object.assign(note, changes)
  }

  /** The lines of the bill as it stands now. */
  async function readLines(own: ReadonlyMap<string, number>, isFresh: boolean): Promise<ScanLine[]> {
    isOld.value = false
    doubts.value = []
    if (!isFresh && kind.isLong && bill.checkTime && note.linesOf === stamp && !note.submission) return stored()
    try {
      const fetched = await fetchLines(kind, bill.id)
      if (note.submission === 'sent') {
        const before = await stored()
        openBefore.value = piecesOf(before)
        doubts.value = doubtsOf(before, fetched, own)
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

  /** Codes that come in meanwhile wait for it. */
  let loading: Promise<void> | undefined

  async function read(isFresh: boolean) {
    state.value = 'loading'
    try {
      await writer.flush()
      await writeLeftCounts()
      const done = await scanJobOf(work, bill.id)
      Object.assign(note, done.note)
      const now = await readLines(new Map(done.counts.map((row) => [keyOf(row), row.count])), isFresh)
      counts.clear()
      codes.clear()
      // What was submitted belongs to its bill: whoever goes on begins at zero.
      if (note.submission !== 'done') {
        for (const row of done.counts) counts.set(keyOf(row), row.count)
        for (const row of done.codes) codes.set(keyOf(row), [...(codes.get(keyOf(row)) ?? []), row.code])
      }
      lines.value = now
      counted.value = now.reduce((sum, line) => sum + countOf(line), 0)
      state.value = 'ready'
    } catch (error) {
      state.value = 'failed'
      throw error
    }
  }

  let hasChanged = false
  function show(line: ScanLine, count: number) {
    hasChanged = true
    counted.value += count - countOf(line)
    counts.set(line.key, count)
  }

  return {
    kind,
    bill,
    lines,
    counts,
    codes,
    state,
    note,
    isOld,
    openBefore,
    counted,
    countOf,
    wantedOf,
    /** Long bills serve again as they came, unless `isFresh`. */
    load: (isFresh = false) => (loading = read(isFresh)),
    loaded: () => loading?.catch(() => {}),
    total: computed(() => lines.value.reduce((sum, line) => sum + wantedOf(line), 0)),
    flush: writer.flush,
    close: writer.close,
    /** Whether anything was counted since somebody asked. */
    takeChanged() {
      const before = hasChanged
      hasChanged = false
      return before
    },

    /** One piece more or less, with the code that it alone has. What can't be stored doesn't count. */
    async change(line: ScanLine, by: 1 | -1, code?: string) {
      if (note.submission === 'done') await clear()
      const before = countOf(line)
      const codesBefore = codes.get(line.key) ?? []
      show(line, before + by)
      if (code) codes.set(line.key, by > 0 ? [...codesBefore, code] : codesBefore.filter((other) => other !== code))
      try {
        await writer.write({ line, count: before + by, code, isGone: by < 0 })
      } catch (error) {
        show(line, before)
        codes.set(line.key, codesBefore)
        throw error
      }
    },

    doubts,
    /** The clerk has said whether the last submission was booked. */
    async decide(isBooked: boolean) {
      doubts.value = []
      await submitted(isBooked ? 'done' : '')
      await storeScanLines(work, bill.id, lines.value, stamp)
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
      lines.value.filter(countOf).map((line) => {
        const { skuId, productId, unitId, batchNo } = line
        return {
          skuId,
          productId,
          unitId,
          batchNo,
          qty: countOf(line),
          codes: (codes.get(line.key) ?? []).slice(0, countOf(line)),
        }
      }),
  }

  async function clear() {
    await writer.flush().catch(() => {})
    await clearScanCounts(work, bill.id)
    Object.assign(note, { submission: '', billCode: '' })
    forgetCounts()
    hasChanged = true
  }

  function forgetCounts() {
    counts.clear()
    codes.clear()
    counted.value = 0
  }
}

export type ScanJob = ReturnType<typeof createScanJob>
