import type { Translate } from '@/api'
import { confirmDespiteChanges, differences, type Fact } from './facts'

/**
 * What a user has read of a record. It changes when the record is shown, and when the user has accepted the
 * differences, but never when the record is loaded silently after a save or a step.
 */
export function useSeen<R>(factsOf: (record: R) => Fact[]) {
  let seenFacts: Fact[] = []
  return {
    show(record: R) {
      seenFacts = factsOf(record)
    },

    /** What has been read so far. */
    facts: () => seenFacts,

    /**
     * Called after a save. `typed` has the user's own values, `sent` also a colleague's changes, and `now` is the saved
     * record. The user knows what was typed, and what the back end has made of it; the colleague's changes are still
     * unread.
     */
    noteSave({ typed, sent, now }: { typed: R; sent: R; now: R }) {
      const typedFacts = new Map(factsOf(typed).map((fact) => [fact.key, fact]))
      const unreadKeys = new Set(differences(factsOf(typed), factsOf(sent)).map(({ key }) => key))
      const knownFacts = [...typedFacts.values()].filter(({ key }) => unreadKeys.has(key))
      seenFacts = [...factsOf(now).filter(({ key }) => !unreadKeys.has(key)), ...knownFacts]
    },

    /** Another message has already told the user how these fields have changed. */
    markRead(now: R, keys: string[]) {
      const isTold = ({ key }: Fact) => keys.includes(key)
      seenFacts = [...seenFacts.filter((fact) => !isTold(fact)), ...factsOf(now).filter(isTold)]
    },

    /** Whether a step that others rely on may be taken with the record as it is `now`: what hasn't been read is shown first. */
    async accepts(now: R, step: string, t: Translate) {
      const facts = factsOf(now)
      const changes = differences(seenFacts, facts)
      if (changes.length && !(await confirmDespiteChanges(changes, step, t))) return false
      seenFacts = facts
      return true
    },
  }
}
