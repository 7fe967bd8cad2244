import { toast } from '@/platform'
import { ReportedError, ServerError } from './errors'

/** Tells the user what went wrong, unless he knows already. */
export function showError(error: unknown, fallback = '操作失败') {
  if (error instanceof ReportedError || (error as Error)?.name === 'AbortError') return
  if (!(error instanceof Error)) return toast(fallback)
  if (!(error instanceof ServerError)) console.error(error)
  // What a browser or a library says of its own faults helps nobody in a shop.
  toast((error.name === 'Error' && error.message) || fallback)
}
