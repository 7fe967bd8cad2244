import { shallowRef } from 'vue'
import { isUnanswered, showError } from '@/api'
import { dialogs, keepOverReload, storedFamily, withLoading } from '@/platform'
import { useRoomTexts } from './field'

interface Deed<T> {
  /** The newest records; its own is among them once the work is done. */
  list: () => Promise<T[]>
  /** What its own record says. */
  own: Partial<T>
  work: () => Promise<unknown>
}
/** A try that nobody has answered yet: what it would make, and what was there before. */
interface Open {
  own: object
  known: number[]
}
/** Lives as long as what was typed for it: a reload offers that once more. */
const openRecords = storedFamily<Open>('openRecords:', { in: 'session', until: 'signOut' })

const says = (record: object, own: object) =>
  Object.entries(own).every(([field, value]) => ((record as Record<string, unknown>)[field] ?? '') === value)

/**
 * Sends a robot, or moves goods: what is done twice costs twice. Its own record is one that wasn't there before. A try
 * without an answer may still be under way when nothing is found, so that the next one looks again before it does
 * anything, after a reload too. Answers the new record's id; without one the user has been told.
 */
export function useNewRecord<T extends { id: number }>(name: string) {
  const t = useRoomTexts()
  const open = shallowRef<Open>()
  open.value = keepOverReload(openRecords.of(name), () => open.value)
  const madeBy = (records: T[], { own, known }: Open) =>
    records.find((record) => !known.includes(record.id) && says(record, own))

  return async (text: string, { list, own, work }: Deed<T>) => {
    async function make() {
      const before = await list()
      const made = open.value && madeBy(before, open.value)
      // What has changed since isn't done yet, and is for the user to look at again.
      if (made) return { id: made.id, isOther: !says(made, own) }
      const now = { own, known: before.map(({ id }) => id) }
      open.value = now
      try {
        return { id: Number(await work()) }
      } catch (error) {
        const found = isUnanswered(error) ? madeBy(await list().catch(() => []), now) : undefined
        if (found) return { id: found.id }
        if (!isUnanswered(error)) open.value = undefined
        throw error
      }
    }
    try {
      const { id, isOther } = await withLoading(text, make)
      open.value = undefined
      if (!isOther) return { id }
      await dialogs.alert(t('earlierDone', '上一次操作没有收到回答，但已经完成。请核对后再操作。'))
    } catch (error) {
      showError(error)
    }
    return undefined
  }
}
