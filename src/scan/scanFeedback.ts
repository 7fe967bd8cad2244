import { onScopeDispose, reactive, shallowRef, watch } from 'vue'
import type { Scan } from './keys'
import { playErrorSound, playSuccessSound, soundLeft } from './sounds'

export type FeedbackType = 'success' | 'error' | 'warning' | 'repeat'

/** Vibration patterns in ms: on, off, on. */
const vibrations: Record<FeedbackType, number[]> = {
  success: [30],
  error: [400],
  warning: [400],
  repeat: [30, 120, 30],
}

/** A sound and a vibration for pages with `useScanner`. `useCodes` has its own. */
export function answerScan(type: FeedbackType) {
  if (type === 'success') playSuccessSound()
  else playErrorSound()
  navigator.vibrate?.(vibrations[type])
}

/**
 * The words about the last scan. Refused goods stay named while pieces count that were scanned before the error sound was over: the
 * user looks up only then, and would take the last of those for the refused one.
 */
export function useLastAnswer<Answer extends { goods?: string }>() {
  const answer = shallowRef<Answer>()
  let heardAt = 0
  watch(answer, () => (heardAt = performance.now() + soundLeft()), { flush: 'sync' })
  return {
    answer,
    /** Whether the words stand, and this scan only has its sound. */
    stays: ({ timestamp }: Scan) => !!answer.value?.goods && timestamp < heardAt,
  }
}

/** The result of the last scan, for as long as the page should show it. */
export function useScanFeedback(enabled: boolean) {
  const none = { type: '' as FeedbackType | '', message: '', timestamp: 0 }
  const scanFeedback = reactive({ ...none })
  let timer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(timer))

  function feedback(type: FeedbackType, message = '') {
    if (!enabled) return
    Object.assign(scanFeedback, { type, message, timestamp: Date.now() })
    clearTimeout(timer)
    timer = setTimeout(() => Object.assign(scanFeedback, none), 350)
    answerScan(type)
  }
  return { scanFeedback, feedback }
}
