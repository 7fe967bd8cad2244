import { storage } from '@/platform'
import type { UnansweredSave } from './keys'

storage.place('large', 'unanswered:')

/** A save of long ago says nothing about today's bills. */
const longest = 7 * 86_400_000

/**
 * The save of a bill (named by its `cachedDataKey`) that went out and got no answer. It outlives a reload and the way
 * back to the list, as the scans do that it has sent: else these would be sent again.
 */
export const unansweredSave = {
  of<H>(key: string) {
    const save = storage.get(`unanswered:${key}`) as UnansweredSave<H> | undefined
    return save && Date.now() - save.at < longest ? save : undefined
  },
  keep: (key: string, save: Omit<UnansweredSave, 'at'>) => storage.set(`unanswered:${key}`, { ...save, at: Date.now() }),
  forget: (key: string) => storage.remove(`unanswered:${key}`),
}
