import { ReportedError, ServerError, type Outcome } from '@/api'
import { serverTime } from '@/common'
import { longestRequest } from '@/platform'

/** What has become of a request: a fault of our own says nothing about it. */
export const outcomeOf = (error: unknown): Outcome =>
  error instanceof ServerError || error instanceof ReportedError ? error.outcome : 'unknown'

/**
 * Whether the work may have been done all the same. A missing result, a look that failed and a fault of our own say nothing
 * about what the back end did.
 */
export const mayBeDone = (error: unknown) => outcomeOf(error) === 'unknown'

/**
 * Whether the service itself has said no. Of a question nothing else means that there is nothing; nor does it when the user has
 * to sign in first.
 */
export const isRefusal = (error: unknown) =>
  outcomeOf(error) === 'refused' && !(error instanceof ReportedError && error.status === 401)

/**
 * The answer to a question that a page can do without: nothing where the service refuses it, which `tell` may show, or where a
 * right or the operation may be missing. What isn't answered is thrown.
 */
export async function orNothing<T>(asked: Promise<T>, tell?: (refusal: unknown) => unknown): Promise<T | undefined> {
  try {
    return await asked
  } catch (error) {
    const isMissing = error instanceof ReportedError && [403, 404].includes(error.status)
    if (!isRefusal(error) && !isMissing) throw error
    tell?.(error)
    return undefined
  }
}

/** Whether what was sent at this moment, by the server's clock, may still arrive. */
export const mayStillArrive = (at: number) => serverTime().getTime() - at < longestRequest
