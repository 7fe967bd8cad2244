import { isSameJson, pick } from '@/common'
import { computed, shallowReactive, shallowRef, type ShallowRef } from 'vue'

/**
 * The question that a report shows at the moment: one record, replaced by each new question. Call `ask` with changes, or without
 * any to load the same again. `down` remembers this level's question and `up` returns to it; the fields that `up` names keep
 * their value from below, such as the header's period.
 */
export function useQuestion<Q extends object>(first: Q) {
  const now = shallowRef(first) as ShallowRef<Q>
  const questionsAbove = shallowReactive<Q[]>([])
  const ask = (changes: Partial<Q> = {}) => void (now.value = { ...now.value, ...changes })
  return {
    now,
    ask,
    depth: computed(() => questionsAbove.length),
    down(changes: Partial<Q>) {
      questionsAbove.push(now.value)
      ask(changes)
    },
    /** Returns to the level above, or returns false on the first level, where the page itself can be left. */
    up(...keptFields: (keyof Q)[]) {
      const last = questionsAbove.pop()
      if (last) now.value = { ...last, ...pick(now.value, keptFields) }
      return !!last
    },
    /** Remembers the question and the levels above it. The returned function restores them. */
    keep() {
      const [question, levels] = [now.value, [...questionsAbove]]
      return () => {
        questionsAbove.splice(0, questionsAbove.length, ...levels)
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
  question: Readonly<ShallowRef<Q>>,
  pickPart: (question: Q) => Part,
) =>
  computed<Part>((before) => {
    const part = pickPart(question.value)
    return before && isSameJson(before, part) ? before : part
  })
export type Question<Q extends object> = ReturnType<typeof useQuestion<Q>>
