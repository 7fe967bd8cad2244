import { showError } from '@/api'
import { dialogs } from '@/platform'

/**
 * Does the second part of a step whose first part is done already. No other tap leads here, so after a failure the user
 * can try again at once. `work` returns false if it has failed and has said why; it may be done twice. `left` says what
 * is missing without it.
 */
export async function untilDone(work: () => Promise<boolean>, left: string): Promise<boolean> {
  try {
    if (await work()) return true
  } catch (error) {
    showError(error)
  }
  return (await dialogs.confirm({ content: left, confirmText: '重试' })) && untilDone(work, left)
}
