import { computed, effectScope, onScopeDispose, shallowRef, type EffectScope } from 'vue'
import type { PageOfRows, PagedList } from '@/components'
import { useAnswer, useRowsOfLast } from './useAnswer'
import { useQuestion, type Question } from './useQuestion'
import { useUpdateTime } from './useUpdateTime'

/** What a level is asked: its rows, and what they come to where the rows don't say it. */
export interface WalkLevel<Q extends object, Row, Sums> {
  rows: (question: Q, page: { skip: number; take: number; signal: AbortSignal }) => Promise<PageOfRows<Row>>
  sums?: (question: Q, signal: AbortSignal) => Promise<Sums>
  take?: number
}
interface Place<Q extends object, Row, Sums> {
  scope: EffectScope
  question: Question<Q>
  rows: PagedList<Row>
  sums: ReturnType<typeof useAnswer<Q, Sums | undefined>>
  updated?: ReturnType<typeof useUpdateTime>
}

/**
 * A report that is walked down and up on one page: from areas to shops to goods. Each level keeps its whole question and its
 * rows, so that back finds both as they were. What is asked on a level below changes nothing above. `service` says of when the
 * figures of each level are.
 */
export function useWalk<Q extends object, Row, Sums = undefined>(
  first: Q,
  levelOf: (question: Q) => WalkLevel<Q, Row, Sums>,
  service?: string,
) {
  function arriveAt(asked: Q): Place<Q, Row, Sums> {
    const scope = effectScope(true)
    return scope.run(() => {
      const question = useQuestion(asked)
      const level = levelOf(asked)
      const rows = useRowsOfLast(question, level.rows, level.take)
      const sums = useAnswer(question, level.sums ?? (async () => undefined))
      return { scope, question, rows, sums, updated: service ? useUpdateTime(service, { rows }) : undefined }
    })!
  }
  const places = shallowRef([arriveAt(first)])
  onScopeDispose(() => places.value.forEach(({ scope }) => scope.stop()))
  const here = computed(() => places.value.at(-1)!)
  return {
    now: computed(() => here.value.question.now.value),
    rows: computed(() => here.value.rows),
    sums: computed(() => here.value.sums),
    updated: computed(() => here.value.updated?.value),
    depth: computed(() => places.value.length - 1),
    ask: (changes?: Partial<Q>) => here.value.question.ask(changes),
    down: (changes: Partial<Q>) =>
      void (places.value = [...places.value, arriveAt({ ...here.value.question.now.value, ...changes })]),
    /** False on the first level: then the page itself is left. */
    up() {
      if (places.value.length === 1) return false
      here.value.scope.stop()
      places.value = places.value.slice(0, -1)
      return true
    },
  }
}
export type Walk<Q extends object, Row, Sums = undefined> = ReturnType<typeof useWalk<Q, Row, Sums>>
