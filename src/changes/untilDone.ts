import { showError } from '@/api'
import { dialogs } from '@/platform'

/**
 * Does what must follow a step that is done already. No other tap leads here, so a failure can be tried again at once. Only
 * for work that may be sent twice. `left` says what is left if it isn't done.
 */
export async function untilDone(work: () => Promise<unknown>, left: string): Promise<boolean> {
  try {
    if ((await work()) !== false) return true
  } catch (error) {
    showError(error)
  }
  return (await dialogs.confirm({ content: left, confirmText: '重试' })) && untilDone(work, left)
}
