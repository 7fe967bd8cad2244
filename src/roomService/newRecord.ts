import { isUnanswered, showError } from '@/api'
import { withLoading } from '@/platform'

interface Deed<T> {
  /** The newest records; its own is among them once the work is done. */
  list: () => Promise<T[]>
  isOwn: (record: T) => boolean
  work: () => Promise<unknown>
}

/**
 * Sends a robot, or moves goods: what is done twice costs twice. Its own record is one that wasn't there before. A try
 * without an answer may still be under way when nothing is found, so that the next one looks again before it does
 * anything. Answers the new record's id; without one the user has been told.
 */
export function useNewRecord<T extends { id: number }>() {
  let earlier: (record: T) => boolean = () => false
  return async (text: string, { list, isOwn, work }: Deed<T>) => {
    async function make() {
      const before = await list()
      const made = before.find(earlier)
      if (made) return made.id
      const known = new Set(before.map(({ id }) => id))
      const isNew = (record: T) => !known.has(record.id) && isOwn(record)
      try {
        return Number(await work())
      } catch (error) {
        earlier = isUnanswered(error) ? isNew : () => false
        const own = isUnanswered(error) ? (await list().catch(() => [])).find(isNew) : undefined
        if (own) return own.id
        throw error
      }
    }
    try {
      const id = await withLoading(text, make)
      earlier = () => false
      return { id }
    } catch (error) {
      showError(error)
      return undefined
    }
  }
}
