import type { Translate } from '@/api'
import { acceptChanges, differences, type Fact } from './facts'

/**
 * What a user has read of a record. It changes when the record is shown, and when the user has said yes to what differs, never
 * by a load behind a save or a step: loading anew in silence isn't reading.
 */
export function useSeen<R>(factsOf: (record: R) => Fact[]) {
  let seen: Fact[] = []
  return {
    show(record: R) {
      seen = factsOf(record)
    },

    /** What has been read so far. */
    facts: () => seen,

    /**
     * The user has saved what was `typed`; `sent` had a colleague's changes beside it, and `now` is there. What was typed, and
     * what the back end makes of it, is known; what came from the colleague is still to be read.
     */
    saved({ typed, sent, now }: { typed: R; sent: R; now: R }) {
      const own = new Map(factsOf(typed).map((fact) => [fact.key, fact]))
      const unread = new Set(differences(factsOf(typed), factsOf(sent)).map(({ key }) => key))
      const gone = [...own.values()].filter(({ key }) => unread.has(key))
      seen = [...factsOf(now).filter(({ key }) => !unread.has(key)), ...gone]
    },

    /** Other words have said how these read by now. */
    markRead(now: R, keys: string[]) {
      const isTold = ({ key }: Fact) => keys.includes(key)
      seen = [...seen.filter((fact) => !isTold(fact)), ...factsOf(now).filter(isTold)]
    },

    /** Whether a step that others rely on may be taken with the record as it is `now`: what hasn't been read is shown first. */
    async accepts(now: R, step: string, t: Translate) {
      const facts = factsOf(now)
      const found = differences(seen, facts)
      if (found.length && !(await acceptChanges(found, step, t))) return false
      seen = facts
      return true
    },
  }
}
