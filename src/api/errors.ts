import { inChinese, type Said } from '@/platform'

/**
 * "refused": the service said no. "unheard": a gateway in front of it did, so nothing was done, and it can be asked again.
 * "unknown": there was no valid answer, and the work may have been done.
 */
export type Outcome = 'refused' | 'unheard' | 'unknown'

/** A request without a service's answer, or one whose message a page has shown by itself. */
export class ReportedError extends Error {
  constructor(
    message: string,
    readonly outcome: Outcome,
    readonly status: number,
    /** Whether the user has seen the message. After a `quiet` request, the caller decides whether to show it. */
    public isTold = true,
  ) {
    super(message)
  }
}

/** The back end refused, in its own words; or its answer makes no sense, which leaves the outcome unknown. */
export class ServerError extends Error {
  constructor(
    /** What the user reads, in whichever language. */
    readonly said: Said,
    readonly details?: unknown,
    readonly outcome: Outcome = 'refused',
  ) {
    super(inChinese(said))
  }

  /** The back end's error number, for errors that a page handles itself. */
  get code() {
    return (this.details as { error?: { code?: number } } | undefined)?.error?.code
  }
}

/** What a service itself says. Gateways in front of it write their errors in other forms. */
export const serviceMessage = (body: unknown) =>
  (body as { error?: { message?: string } | null } | null)?.error?.message || undefined

export function messageOf(body: unknown): string | undefined {
  const error = (body as { error?: { message?: string } | string } | null)?.error
  return (typeof error === 'string' ? error : error?.message) || undefined
}
