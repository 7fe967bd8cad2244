import { isSameJson, pick } from '@/common'
import { computed, shallowReactive, shallowRef, type ShallowRef } from 'vue'

/**
 * The question that a report shows at the moment: one record, replaced by each new question. Call `ask` with changes, or without
 * any to load the same again. `down` remembers this level's question and `up` returns to it; the fields that `up` names keep
 * their value from below, such as the header's period.
 */
export function useQuestion<Q extends object>(first: Q) {
  const now = shallowRef(first) as ShallowRef<Q>
  const above = shallowReactive<Q[]>([])
  const ask = (changes: Partial<Q> = {}) => void (now.value = { ...now.value, ...changes })
  return {
    now,
    ask,
    depth: computed(() => above.length),
    down(changes: Partial<Q>) {
      above.push(now.value)
      ask(changes)
    },
    /** Returns to the level above, or returns false on the first level, where the page itself can be left. */
    up(...kept: (keyof Q)[]) {
      const last = above.pop()
      if (last) now.value = { ...last, ...pick(now.value, kept) }
      return !!last
    },
    /** Remembers the question and the levels above it. The returned function restores them. */
    keep() {
      const [question, levels] = [now.value, [...above]]
      return () => {
        above.splice(0, above.length, ...levels)
        now.value = question
      }
    },
  }
}
/**
 * A part of the page's question, for a card. It only changes when one of its fields does, so the card doesn't load again for
 * other changes.
 */
export const partOf = <Q extends object, Part extends object>(
  now: Readonly<ShallowRef<Q>>,
  pick: (question: Q) => Part,
) =>
  computed<Part>((before) => {
    const part = pick(now.value)
    return before && isSameJson(before, part) ? before : part
  })
export type Question<Q extends object> = ReturnType<typeof useQuestion<Q>>
