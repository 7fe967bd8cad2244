import { reactive, ref, shallowRef } from 'vue'
import { mayBeDone } from '@/changes'
import { patch } from '@/common'
import { fetchLines } from './fetchLines'
import { noteScanJob, scanLinesOf, storeScanLines, type CountedRow, type JobNote } from './jobTables'
import type { ScanKind, ScanLine, SourceBill } from './kind'
import { doubtsOf, partsOf, piecesOf, storedLine, type Doubt } from './lines'

/** The lines of a bill that is scanned, and whether their counts were submitted. */
export function linesOfBill(kind: ScanKind, bill: SourceBill) {
  const { work } = kind
  /** The lines as the bill has them. */
  let billLines: ScanLine[] = []
  const note = reactive<JobNote>({ linesOf: '', submission: '', billCode: '' })
  /** The lines are old ones, since new ones couldn't be requested. */
  const isOld = ref(false)
  /** The number of pieces that the bill lacked when counts were sent without an answer. */
  const openBefore = ref(0)
  /** Lines by which the clerk decides whether the last submission was booked. */
  const doubts = shallowRef<Doubt[]>([])
  /** The last submission has closed the bill, whatever was missing. Loaded anew it may be open again. */
  const isClosed = ref(false)
  const stamp = JSON.stringify([bill.checkTime, bill.businessStatus, bill.qty])

  const readStoredLines = () => scanLinesOf(work, bill.id).then((rows) => rows.map(storedLine))
  async function store(lines: ScanLine[]) {
    await storeScanLines(work, bill.id, lines, stamp)
    note.linesOf = stamp
  }

  /** Notes that the counts were sent, and whether they have become a bill. */
  async function noteSubmission(submission: JobNote['submission'], billCode = '') {
    // Stores the lines that the counts were sent for: what is still open follows from them.
    if (submission === 'sent' && note.submission === 'sent') await storeScanLines(work, bill.id, billLines, '')
    // The lines no longer match the bill, so `linesOf` is emptied.
    const changes = { submission, billCode, linesOf: '' }
    await noteScanJob(work, bill.id, changes)
    patch(note, changes)
    isClosed.value = submission === 'done' && !!kind.closes
  }

  /** The lines of the bill as it stands now. */
  async function findLines(counts: readonly CountedRow[], isFresh: boolean): Promise<ScanLine[]> {
    isOld.value = false
    doubts.value = []
    if (!isFresh && kind.isLong && bill.checkTime && note.linesOf === stamp && !note.submission)
      return readStoredLines()
    try {
      const fetched = await fetchLines(kind, bill.id)
      if (note.submission === 'sent') {
        const linesBefore = await readStoredLines()
        openBefore.value = piecesOf(linesBefore)
        doubts.value = doubtsOf(linesBefore, fetched, partsOf(linesBefore, counts, []).parts)
        return fetched
      }
      await store(fetched)
      return fetched
    } catch (error) {
      if (!mayBeDone(error) || !note.linesOf || note.submission) throw error
      isOld.value = true
      return readStoredLines()
    }
  }

  return {
    note,
    isOld,
    isClosed,
    openBefore,
    doubts,
    submitted: noteSubmission,
    /** The lines as they were read last. */
    now: () => billLines,
    /** Reads the bill's lines, given its counts. The stored lines of long bills are reused unless `isFresh`. */
    async read(counts: readonly CountedRow[], isFresh: boolean) {
      billLines = await findLines(counts, isFresh)
      isClosed.value = false
    },
    /** The clerk has said whether the last submission was booked. */
    async decide(isBooked: boolean) {
      doubts.value = []
      await noteSubmission(isBooked ? 'done' : '')
      await store(billLines)
    },
  }
}
