import { onScopeDispose, reactive, shallowRef, watch, type Ref } from 'vue'
import { patch } from '@/common'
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

/** Plays a sound and vibrates, for pages with `useScanner`. `useCodes` does this itself for the results of `take`. */
export function answerScan(type: FeedbackType) {
  if (type === 'success') playSuccessSound()
  else playErrorSound()
  navigator.vibrate?.(vibrations[type])
}

/**
 * Answers a scan that has searched a list, unless a newer search still runs. After a failure the rows of the last search
 * may still be there.
 */
export function answerFound({ items, failed, loading }: Record<'items' | 'failed' | 'loading', Readonly<Ref>>) {
  if (!loading.value) answerScan(items.value.length && !failed.value ? 'success' : 'error')
}

/**
 * The message about the last scan. Refused goods stay on the screen while pieces are counted that were scanned before
 * the error sound ended: the user looks up only then, and would take the last counted piece for the refused one.
 */
export function useLastAnswer<Answer extends { goods?: string }>() {
  const answer = shallowRef<Answer>()
  let heardAt = 0
  watch(answer, () => (heardAt = performance.now() + soundLeft()), { flush: 'sync' })
  return {
    answer,
    /** Whether the message stays, so that this scan only plays its sound. */
    stays: ({ timestamp }: Scan) => !!answer.value?.goods && timestamp < heardAt,
  }
}

/** The result of the last scan, for as long as the page should show it. */
export function useScanFeedback(enabled: boolean) {
  const noFeedback = { type: '' as FeedbackType | '', message: '', timestamp: 0 }
  const scanFeedback = reactive({ ...noFeedback })
  let timer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(timer))

  function feedback(type: FeedbackType, message = '') {
    if (!enabled) return
    patch(scanFeedback, { type, message, timestamp: Date.now() })
    clearTimeout(timer)
    timer = setTimeout(() => patch(scanFeedback, noFeedback), 350)
    answerScan(type)
  }
  return { scanFeedback, feedback }
}
