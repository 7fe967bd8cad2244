import { toast, wording, type Said } from '@/platform'
import { ReportedError, ServerError } from './errors'

/**
 * Handles errors that nobody has caught. When a service refused an action or didn't answer, the user sees why. Production
 * builds name the place only by a number.
 */
export function tellUncaught(error: unknown, _instance: unknown, info: string) {
  console.error(info, error)
  if ((error instanceof ServerError || error instanceof ReportedError) && /event handler$|#runtime-[56]$/.test(info))
    showError(error)
}

/** What an error says, in the user's language: where a page shows it by itself, or joins it to other words. */
export const reasonOf = (error: unknown) =>
  wording.value(error instanceof ServerError ? error.said : (error as Error).message)

/** Shows an error to the user, unless that has already been done. */
export function showError(error: unknown, fallback: Said = '操作失败') {
  if ((error as Error)?.name === 'AbortError') return
  if (!(error instanceof Error)) return toast(fallback)
  if (error instanceof ReportedError) {
    if (error.isTold) return
    error.isTold = true
  } else if (!(error instanceof ServerError)) console.error(error)
  // The messages of browsers and libraries don't help users.
  toast((error.name === 'Error' && reasonOf(error)) || fallback)
}
