import { ReportedError, ServerError, type Outcome } from '@/api'
import { serverTime } from '@/common'
import { longestRequest } from '@/platform'

/** The outcome of a request. An error in the app itself says nothing about it. */
export const outcomeOf = (error: unknown): Outcome =>
  error instanceof ServerError || error instanceof ReportedError ? error.outcome : 'unknown'

/**
 * Whether the work may have been done nevertheless. A missing result, a failed search for the outcome and an error in
 * the app say nothing about what the back end did.
 */
export const mayBeDone = (error: unknown) => outcomeOf(error) === 'unknown'

/** Whether the service has refused, not just a missing sign-in. After a query only this means that there is nothing. */
export const isRefusal = (error: unknown) =>
  outcomeOf(error) === 'refused' && !(error instanceof ReportedError && error.status === 401)

/**
 * The answer to a request that a page can do without. Returns nothing if the service refuses it, which `tell` may show,
 * or if a right or the operation may be missing. Throws if there is no answer.
 */
export async function orNothing<T>(answer: Promise<T>, tell?: (refusal: unknown) => unknown): Promise<T | undefined> {
  try {
    return await answer
  } catch (error) {
    const isMissing = error instanceof ReportedError && [403, 404].includes(error.status)
    if (!isRefusal(error) && !isMissing) throw error
    tell?.(error)
    return undefined
  }
}

/** Whether what was sent at this moment, by the server's clock, may still arrive. */
export const mayStillArrive = (at: number) => serverTime().getTime() - at < longestRequest
