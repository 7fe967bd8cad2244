import { toast } from '@/platform'
import { ReportedError, ServerError } from './errors'

/**
 * What nobody has caught. A tap that came to nothing because a service refused, or didn't answer, says so. The built app names
 * the place by a number alone.
 */
export function tellUncaught(error: unknown, _instance: unknown, info: string) {
  console.error(info, error)
  if (error instanceof ServerError && /event handler$|#runtime-[56]$/.test(info)) showError(error)
}

/** Tells the user what went wrong, unless he knows already. */
export function showError(error: unknown, fallback = '操作失败') {
  if (error instanceof ReportedError || (error as Error)?.name === 'AbortError') return
  if (!(error instanceof Error)) return toast(fallback)
  if (!(error instanceof ServerError)) console.error(error)
  // What a browser or a library says of its own faults helps nobody in a shop.
  toast((error.name === 'Error' && error.message) || fallback)
}
