import { onMounted, onScopeDispose, shallowReactive, shallowRef, watch } from 'vue'
import { storage, storedFamily, takeWindowLock } from '@/platform'
import type { RefusedCode, Scan } from './keys'
import type { ScanQueue } from './scanQueue'

interface OpenCodes {
  waiting: Scan[]
  refused: RefusedCode[]
}

/** The codes of an open page that haven't been counted, under the page's own name. They are stored as long as its counts. */
export const keptCodes = storedFamily<OpenCodes>('codes:', { in: 'large', until: 'removed' })
/**
 * Finds the first of these pages on which codes are still uncounted because the app was killed, and their number. The
 * page counts them when it opens again.
 */
export async function findUncountedCodes(
  names: string[],
  countsOf: (name: string) => { includes: (scan: Scan) => Promise<boolean> },
) {
  // Another window may have counted them.
  await storage.readAgain()
  for (const name of names) {
    const { waiting = [], refused = [] } = keptCodes.of(name).get() ?? {}
    const counted = await Promise.all(waiting.map(countsOf(name).includes))
    const count = counted.filter((isIn) => !isIn).length + refused.filter(({ scan }) => scan).length
    if (count) return { name, count }
  }
  return undefined
}
/** Removes a page's stored codes without counting them. */
export const forgetCodes = (name: string) => keptCodes.of(name).remove()
const codesOfWindow = storedFamily<OpenCodes>('windowCodes:', { in: 'session', until: 'signOut' })

/**
 * A page's counts, if they aren't written at the same moment as its codes. If the app is killed between the two writes,
 * no piece may be lost or counted twice.
 */
export interface StoredCounts {
  /** Settles once every count so far is on the disk. Their codes stay stored until then. */
  written: () => Promise<unknown>
  /** Whether the stored counts include this scan of an earlier window. */
  includes?: (scan: Scan) => Promise<boolean>
  /** Called when no code from before this moment is stored any more, so `includes` won't be called for such codes. */
  forget?: (until: number) => Promise<unknown>
  /** The counts belong to the device, not to the page: codes that still wait when the page closes are counted, too. */
  outlivePage?: true
}

interface Terms {
  counts?: StoredCounts
  endsWithWindow?: boolean
  endsWithSignIn?: boolean
}

/** Stores the codes of a page until they are counted, and hands those of the last window to the next one. */
export function useKeptCodes(name: string, { counts, endsWithWindow, endsWithSignIn }: Terms) {
  const storedCodes = (endsWithWindow ? codesOfWindow : keptCodes).of(name)
  /** The uncounted codes of the last window, until this one takes them over. Nothing may overwrite them until then. */
  const codesToTakeOver = shallowRef(storedCodes.get())
  const restoredScans = new Set<Scan>()
  const lock = endsWithWindow ? undefined : takeWindowLock(storedCodes.name)

  /** The codes that are still uncounted. Another window may still be counting them, or have counted them meanwhile. */
  async function findUncounted() {
    if (!codesToTakeOver.value || !lock) return codesToTakeOver.value
    if (!(await lock)) return undefined
    await storage.readAgain()
    return storedCodes.get()
  }

  /** Codes that have been counted, but whose counts aren't on the disk yet. */
  const unwritten = shallowReactive<Scan[]>([])

  let isGone = false
  onScopeDispose(() => {
    isGone = true
    void lock?.then((letGo) => letGo?.())
    // If the user leaves before this window has taken over the codes, they stay stored for the next visit.
    if (codesToTakeOver.value) return
    storedCodes.remove()
    const leftAt = Date.now()
    if (counts?.forget)
      void keptCodes
        .of(name)
        .written()
        .then((isWritten) => isWritten && counts.forget!(leftAt))
        // The old counts take little room, and the next visit tries to remove them again.
        .catch(() => {})
  })

  return {
    isCounted: async (scan: Scan) => restoredScans.has(scan) && !!(await counts?.includes?.(scan)),

    holdUntilWritten(scan: Scan) {
      if (!counts) return
      unwritten.push(scan)
      void counts.written().then(() => unwritten.splice(unwritten.indexOf(scan), 1))
    },

    follow(queue: ScanQueue, refused: RefusedCode[]) {
      watch(
        () =>
          !codesToTakeOver.value && {
            // A piece that has just been counted is on both lists for a moment.
            waiting: [...new Set([...unwritten, ...queue.waiting.map(({ scan }) => scan)])],
            refused: [...refused],
          },
        (openCodes, codesBefore) => {
          if (!openCodes) return
          const hasOpenCodes = openCodes.waiting.length + openCodes.refused.length > 0
          // If this window took over no codes, the stored ones belong to another window, and must not be removed.
          if (!codesBefore && !hasOpenCodes) return
          storedCodes.set(hasOpenCodes ? openCodes : undefined, endsWithSignIn ? 'signOut' : undefined)
          // Writes the codes to the disk at once, because the user sees a piece as counted before its count is on the
          // disk.
          if (counts && openCodes.waiting.length > (codesBefore ? codesBefore.waiting.length : 0))
            void keptCodes.of(name).written()
        },
      )
      onMounted(async () => {
        const uncounted = await findUncounted()
        if (isGone) return
        codesToTakeOver.value = undefined
        if (!uncounted) return
        refused.push(...uncounted.refused.filter(({ scan }) => !scan))
        for (const scan of [...uncounted.refused.flatMap(({ scan }) => scan ?? []), ...uncounted.waiting]) {
          const restoredScan = { ...scan, timestamp: performance.now() }
          restoredScans.add(restoredScan)
          queue.take(restoredScan)
        }
      })
    },
  }
}
