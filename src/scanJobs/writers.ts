import { showError } from '@/api'
import { mainFile, type ScanWork } from '@/localdb'
import { stored } from '@/platform'
import { storeScanCounts, type CountChange } from './jobTables'

/** Counts that a job could not write any more when the app was reloaded. */
const unwrittenScans = stored<{
  work: ScanWork
  billId: number
  changes: CountChange[]
  /** The database of the chain that they belong to. */
  file?: string
}>('unwrittenScans', { in: 'session', until: 'removed' })

/** Keeps the counts of one job on the device. */
export interface CountWriter {
  /** Settles when the count may be relied on. */
  write: (change: CountChange) => Promise<void>
  /** Settles when all counts so far are stored, whenever that is. */
  written: () => Promise<void>
  /** Settles when all of them are stored, and fails when they can't be. */
  flush: () => Promise<void>
  /** Called when nobody counts any more. */
  close: () => void
}

/** Each count is stored before its sound is heard. */
export const writeAtOnce = (work: ScanWork, billId: number): CountWriter => ({
  write: (change) => storeScanCounts(work, billId, [change]),
  written: async () => {},
  flush: async () => {},
  close() {},
})

/** The same changes, with the totals that they lead to by now: another window may have counted. */
type Current = (changes: CountChange[]) => Promise<CountChange[]>

const delay = 300

/** For long arrivals: counts are stored together, a moment later. What could not be written is written again. */
export function writeInBatches(work: ScanWork, billId: number, current: Current): CountWriter {
  let pending: CountChange[] = []
  let underWay: CountChange[] = []
  let writing: Promise<void> | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let hasFailed = false
  const waitingResolvers: (() => void)[] = []
  const file = mainFile

  async function writeAll() {
    // The copy may be the last window's, which is still to be written.
    if (!pending.length) return
    while (pending.length) {
      underWay = pending
      pending = []
      try {
        underWay = await current(underWay)
        await storeScanCounts(work, billId, underWay)
        hasFailed = false
      } catch (error) {
        pending = [...underWay, ...pending]
        throw error
      } finally {
        underWay = []
      }
    }
    // All counts are stored: the copy made for a closing window isn't needed.
    unwrittenScans.remove()
    for (const settle of waitingResolvers.splice(0)) settle()
  }
  function flush() {
    clearTimeout(timer)
    timer = undefined
    return (writing ??= writeAll().finally(() => (writing = undefined)))
  }
  const save = () =>
    void flush().catch((error: unknown) => {
      // Reported only once: the counts are still on the screen, and the next one tries again.
      if (!hasFailed) showError(error)
      hasFailed = true
    })
  /** A page that is unloaded has no time to write to the database, so its counts are copied. */
  function leave() {
    const changes = [...underWay, ...pending]
    if (changes.length) unwrittenScans.set({ work, billId, changes, file })
  }
  // A window in the background may never be shown again.
  document.addEventListener('visibilitychange', save)
  window.addEventListener('beforeunload', leave)

  return {
    flush,
    written: () =>
      pending.length || underWay.length ? new Promise((resolve) => waitingResolvers.push(resolve)) : Promise.resolve(),
    async write(change) {
      pending.push(change)
      timer ??= setTimeout(save, delay)
    },
    close() {
      document.removeEventListener('visibilitychange', save)
      window.removeEventListener('beforeunload', leave)
      save()
    },
  }
}

/** Writes counts that the last reload has cut off. */
export async function writeLeftCounts() {
  const left = unwrittenScans.get()
  if (!left || (left.file ?? mainFile) !== mainFile) return
  await storeScanCounts(left.work, left.billId, left.changes)
  unwrittenScans.remove()
}
