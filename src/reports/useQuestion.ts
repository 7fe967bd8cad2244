import { computed, shallowReactive, shallowRef, type ShallowRef } from 'vue'

/**
 * What a report is asked at the moment: one record, which is replaced by each new question. Ask with changes, or with none
 * for the same once more. `down` keeps the question of this level, and `up` comes back to it; what it names stays as it is
 * below, such as the days of the header.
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
    /** False on the first level: then the page itself is left. */
    up(...kept: (keyof Q)[]) {
      const last = above.pop()
      if (last) now.value = { ...last, ...Object.fromEntries(kept.map((name) => [name, now.value[name]])) }
      return !!last
    },
    /** Remembers the question and its levels: the answer brings them back. */
    keep() {
      const [question, levels] = [now.value, [...above]]
      return () => {
        above.splice(0, above.length, ...levels)
        now.value = question
      }
    },
  }
}
/** What a part of a page is asked: it asks anew only when that is another question. */
export const partOf = <Q extends object, Part extends object>(
  now: Readonly<ShallowRef<Q>>,
  pick: (question: Q) => Part,
) =>
  computed<Part>((before) => {
    const part = pick(now.value)
    return before && JSON.stringify(before) === JSON.stringify(part) ? before : part
  })
export type Question<Q extends object> = ReturnType<typeof useQuestion<Q>>
