import { onMounted, onScopeDispose, shallowReactive, watch } from 'vue'
import { storedFamily } from '@/platform'
import type { RefusedCode, Scan } from './keys'
import type { ScanQueue } from './scanQueue'

interface OpenCodes {
  waiting: Scan[]
  refused: RefusedCode[]
}

/** The codes of an open page that haven't been counted, under the page's own name. They are stored as long as its counts. */
export const keptCodes = storedFamily<OpenCodes>('codes:', { in: 'large', until: 'removed' })
export const codesOfWindow = storedFamily<OpenCodes>('windowCodes:', { in: 'session', until: 'signOut' })

/**
 * A page's counts, where they are written at another moment than its codes: an app that is killed in between must neither lose
 * a piece nor count it twice.
 */
export interface StoredCounts {
  /** Settles once every count so far is on the disk. Their codes stay stored until then. */
  written: () => Promise<unknown>
  /** Whether the stored counts include this scan of an earlier window. */
  includes?: (scan: Scan) => Promise<boolean>
  /** No code of before this moment is stored any more, and nobody will ask for it. */
  forget?: (until: number) => Promise<unknown>
}

interface Terms {
  counts?: StoredCounts
  endsWithWindow?: boolean
  endsWithSignIn?: boolean
}

/** Stores the codes of a page until they are counted, and hands those of the last window to the next one. */
export function useKeptCodes(name: string, { counts, endsWithWindow, endsWithSignIn }: Terms) {
  const kept = (endsWithWindow ? codesOfWindow : keptCodes).of(name)
  const left = kept.get()
  const again = [...(left?.refused.flatMap(({ scan }) => scan ?? []) ?? []), ...(left?.waiting ?? [])].map((scan) => ({
    ...scan,
    timestamp: performance.now(),
  }))
  /** Counted, but the count isn't on the disk yet. */
  const unwritten = shallowReactive<Scan[]>([])

  onScopeDispose(() => {
    kept.remove()
    const until = Date.now()
    if (counts?.forget)
      void keptCodes
        .of(name)
        .written()
        .then((isWritten) => isWritten && counts.forget!(until))
        // The old counts take little room, and the next visit tries to remove them again.
        .catch(() => {})
  })

  return {
    isCounted: async (scan: Scan) => again.includes(scan) && !!(await counts?.includes?.(scan)),

    holdUntilWritten(scan: Scan) {
      if (!counts) return
      unwritten.push(scan)
      void counts.written().then(() => unwritten.splice(unwritten.indexOf(scan), 1))
    },

    follow(queue: ScanQueue, refused: RefusedCode[]) {
      watch(
        () => ({
          // A piece that has just been counted is on both lists for a moment.
          waiting: [...new Set([...unwritten, ...queue.waiting.map(({ scan }) => scan)])],
          refused: [...refused],
        }),
        (open, before) => {
          kept.set(
            open.waiting.length || open.refused.length ? open : undefined,
            endsWithSignIn ? 'signOut' : undefined,
          )
          // The user sees the piece count before its count is on the disk.
          if (counts && open.waiting.length > before.waiting.length) void keptCodes.of(name).written()
        },
      )
      refused.push(...(left?.refused.filter(({ scan }) => !scan) ?? []))
      onMounted(() => again.forEach((scan) => queue.take(scan)))
    },
  }
}
