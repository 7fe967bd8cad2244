import { computed, effectScope, onScopeDispose, shallowRef, type EffectScope } from 'vue'
import type { PageOfRows, PagedList } from '@/components'
import { useAnswer, useRowsWithFallback } from '../question/useAnswer'
import { useQuestion, type Question } from '../question/useQuestion'
import { useUpdateTime } from '../question/useUpdateTime'

/** How a level is loaded: its rows, and their total where the rows don't include it. */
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
 * A report with levels on one page: from areas to shops to goods. Each level keeps its question and its rows, so that "back" finds
 * both unchanged. Changing the question on a lower level changes nothing above. `service` names the service whose figures are shown,
 * to say when they were updated.
 */
export function useWalk<Q extends object, Row, Sums = undefined>(
  firstQuestion: Q,
  levelOf: (question: Q) => WalkLevel<Q, Row, Sums>,
  service?: string,
) {
  function arriveAt(levelQuestion: Q): Place<Q, Row, Sums> {
    const scope = effectScope(true)
    return scope.run(() => {
      const question = useQuestion(levelQuestion)
      const level = levelOf(levelQuestion)
      const rows = useRowsWithFallback(question, level.rows, level.take)
      const sums = useAnswer(question, level.sums ?? (async () => undefined))
      return { scope, question, rows, sums, updated: service ? useUpdateTime(service, { rows }) : undefined }
    })!
  }
  const places = shallowRef([arriveAt(firstQuestion)])
  onScopeDispose(() => places.value.forEach(({ scope }) => scope.stop()))
  const currentPlace = computed(() => places.value.at(-1)!)
  return {
    now: computed(() => currentPlace.value.question.now.value),
    rows: computed(() => currentPlace.value.rows),
    sums: computed(() => currentPlace.value.sums),
    updated: computed(() => currentPlace.value.updated?.value),
    depth: computed(() => places.value.length - 1),
    ask: (changes?: Partial<Q>) => currentPlace.value.question.ask(changes),
    down: (changes: Partial<Q>) =>
      void (places.value = [...places.value, arriveAt({ ...currentPlace.value.question.now.value, ...changes })]),
    /** Returns to the level above, or returns false on the first level, where the page itself can be left. */
    up() {
      if (places.value.length === 1) return false
      currentPlace.value.scope.stop()
      places.value = places.value.slice(0, -1)
      return true
    },
  }
}
export type Walk<Q extends object, Row, Sums = undefined> = ReturnType<typeof useWalk<Q, Row, Sums>>
