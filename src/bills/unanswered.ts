import { storedFamily } from '@/platform'
import type { UnansweredSave } from './keys'

const saves = storedFamily<UnansweredSave>('unanswered:', { in: 'large', until: 'removed' })

/** A save of long ago says nothing about today's bills. */
const longest = 7 * 86_400_000

/**
 * The save of a bill (named by its `cachedDataKey`) that went out and has no answer yet. It is noted before it goes, and
 * outlives a reload and the way back to the list, as the scans do that it has sent: else these would be sent again.
 */
export const unansweredSave = {
  of<H>(key: string) {
    const save = saves.of(key).get() as UnansweredSave<H> | undefined
    return save && Date.now() - save.at < longest ? save : undefined
  },
  keep(key: string, save: Omit<UnansweredSave, 'at'>) {
    saves.of(key).set({ ...save, at: Date.now() })
    return saves.of(key).written()
  },
  forget: (key: string) => saves.of(key).remove(),
}
