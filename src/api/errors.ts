/** "refused": nothing was done. "unknown": there was no valid answer, and the work may have been done. */
export type Outcome = 'refused' | 'unknown'

/** The user has already seen the message: don't show it again. */
export class ReportedError extends Error {
  constructor(
    message: string,
    readonly outcome: Outcome,
    readonly status: number,
  ) {
    super(message)
  }
}

/** The back end refused, in its own words; or its answer makes no sense, which leaves the outcome unknown. */
export class ServerError extends Error {
  constructor(
    message: string,
    readonly details?: unknown,
    readonly outcome: Outcome = 'refused',
  ) {
    super(message)
  }

  /** The back end's error number, for errors that a page handles itself. */
  get code() {
    return (this.details as { error?: { code?: number } } | undefined)?.error?.code
  }
}

export function messageOf(body: unknown): string | undefined {
  const error = (body as { error?: { message?: string } | string } | null)?.error
  return (typeof error === 'string' ? error : error?.message) || undefined
}
