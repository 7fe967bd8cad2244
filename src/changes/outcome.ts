import { ReportedError, ServerError } from '@/api'

/**
 * Whether the work may have been done all the same. Only a refusal is a refusal: a missing result, a look that failed and a
 * fault of our own say nothing about what the back end did.
 */
export const mayBeDone = (error: unknown) =>
  error instanceof ServerError || error instanceof ReportedError ? error.outcome === 'unknown' : true
