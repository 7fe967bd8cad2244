import type { Translate } from '@/api'
import { acceptChanges, differences, type Fact } from './facts'

/**
 * What a user has read of a record. It changes when the record is shown to him, and when he has said yes to what differs,
 * never by a load behind a save or a step: loading anew in silence isn't reading.
 */
export function useSeen<R>(factsOf: (record: R) => Fact[]) {
  let seen: Fact[] = []
  return {
    show(record: R) {
      seen = factsOf(record)
    },

    /**
     * He has saved what was `typed`; `sent` had a colleague's changes beside his, and `now` is there. What he has typed and
     * what the back end makes of it he knows; what came from the colleague he still has to read.
     */
    saved({ typed, sent, now }: { typed: R; sent: R; now: R }) {
      const his = new Map(factsOf(typed).map((fact) => [fact.key, fact]))
      const unread = new Set(differences(factsOf(typed), factsOf(sent)).map(({ key }) => key))
      const gone = [...his.values()].filter(({ key }) => unread.has(key))
      seen = [...factsOf(now).filter(({ key }) => !unread.has(key)), ...gone]
    },

    /** The user has been told by other words how these read by now. */
    told(now: R, keys: string[]) {
      const isTold = ({ key }: Fact) => keys.includes(key)
      seen = [...seen.filter((fact) => !isTold(fact)), ...factsOf(now).filter(isTold)]
    },

    /** Whether a deed that others rely on may be done to the record as it is `now`: what he hasn't read he is shown first. */
    async accepts(now: R, deed: string, t: Translate) {
      const facts = factsOf(now)
      const found = differences(seen, facts)
      if (found.length && !(await acceptChanges(found, deed, t))) return false
      seen = facts
      return true
    },
  }
}
