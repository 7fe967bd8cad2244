import { showError } from '@/api'
import { storeScanCounts, type CountChange, type ScanWork } from '@/localdb'
import { keyOf } from './lines'

/** Keeps the counts of one job on the device. */
export interface CountWriter {
  /** Settles when the count may be relied on. */
  write: (change: CountChange) => Promise<void>
  /** Settles when all of them are stored, and fails when they can't be. */
  flush: () => Promise<void>
}

/** Each count is stored before its sound is heard. */
export const writeAtOnce = (work: ScanWork, billId: number): CountWriter => ({
  write: (change) => storeScanCounts(work, billId, [change]),
  flush: async () => {},
})

const delay = 300

/** For long arrivals: counts are stored together, a moment later. What could not be written is written again. */
export function writeInBatches(work: ScanWork, billId: number): CountWriter {
  let pending: CountChange[] = []
  let timer: ReturnType<typeof setTimeout> | undefined
  let underWay: Promise<void> | undefined
  let hasFailed = false

  /** Of each line the last count, and the codes of all its pieces. */
  function latest(changes: CountChange[]) {
    const counts = new Map(changes.map(({ line, count }) => [keyOf(line), count]))
    const last = new Map(changes.map((change) => [keyOf(change.line), change]))
    return changes.filter((change) => change.code || last.get(keyOf(change.line)) === change).map((change) => ({ ...change, count: counts.get(keyOf(change.line))! }))
  }

  async function writeAll() {
    while (pending.length) {
      const changes = pending
      pending = []
      try {
        await storeScanCounts(work, billId, latest(changes))
        hasFailed = false
      } catch (error) {
        pending = [...changes, ...pending]
        throw error
      }
    }
  }
  const flush = () => {
    clearTimeout(timer)
    timer = undefined
    return (underWay ??= writeAll().finally(() => (underWay = undefined)))
  }

  return {
    flush,
    async write(change) {
      pending.push(change)
      timer ??= setTimeout(() => {
        flush().catch((error: unknown) => {
          // Told once: the counts are safe on the screen, and the next one tries again.
          if (!hasFailed) showError(error)
          hasFailed = true
        })
      }, delay)
    },
  }
}
