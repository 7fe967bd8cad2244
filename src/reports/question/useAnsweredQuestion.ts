import { computed, shallowRef, watch } from 'vue'
import { todayOnline } from '@/store'
import { useAnswer } from './useAnswer'
import { useQuestion } from './useQuestion'

/**
 * Keeps figures and question together: when a new question fails, the page returns to the last question that had an answer.
 * `now` is the question that is shown, and `change` replaces it.
 */
export function useAnsweredQuestion<Q extends object, Answer>(
  firstQuestion: Q,
  ask: (question: Q, signal: AbortSignal) => Promise<Answer>,
) {
  const question = useQuestion(firstQuestion)
  const { answer, loading, failed, retry } = useAnswer(question, ask)
  const lastAnswered = shallowRef<{ question: Q; answer: Answer }>()
  watch(
    answer,
    (found) => found !== undefined && (lastAnswered.value = { question: question.now.value, answer: found }),
  )
  watch(todayOnline, () => (lastAnswered.value = undefined))
  const shown = computed(
    () => (failed.value ? lastAnswered.value : undefined) ?? { question: question.now.value, answer: answer.value },
  )
  return {
    now: computed(() => shown.value.question),
    answer: computed(() => shown.value.answer),
    loading,
    retry,
    /** The error, unless there are earlier figures to show. */
    failed: computed(() => (lastAnswered.value ? undefined : failed.value)),
    change: (changes: Partial<Q> = {}) => question.ask({ ...shown.value.question, ...changes }),
  }
}
