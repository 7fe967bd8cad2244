import { withLoading } from '@/platform'
import { isUnanswered } from './client'
import { showError } from './showError'

/**
 * Saves or audits, once. Without an answer it looks whether the work was done, before anybody tries again. Answers
 * whether it is; else the user has been told.
 */
export async function once(
  text: string,
  work: () => Promise<unknown>,
  wasDone: () => Promise<boolean>,
  failed?: string,
) {
  try {
    await withLoading(text, work)
    return true
  } catch (error) {
    if (isUnanswered(error) && (await withLoading(text, wasDone).catch(() => false))) return true
    showError(error, failed)
    return false
  }
}
