/** "refused": nothing has happened. "unknown": no answer came, and the work may have been done. */
export type Outcome = 'refused' | 'unknown'

/** The user has been told already: stay silent. */
export class ReportedError extends Error {
  constructor(
    message: string,
    readonly outcome: Outcome,
    readonly status: number,
  ) {
    super(message)
  }
}

/** A refusal by the back end, in its own words; or an answer that makes no sense, which leaves the outcome open. */
export class ServerError extends Error {
  constructor(
    message: string,
    readonly details?: unknown,
    readonly outcome: Outcome = 'refused',
  ) {
    super(message)
  }

  /** The back end's number for a refusal that an app may take in a way of its own. */
  get code() {
    return (this.details as { error?: { code?: number } } | undefined)?.error?.code
  }
}

export function messageOf(body: unknown): string | undefined {
  const error = (body as { error?: { message?: string } | string } | null)?.error
  return (typeof error === 'string' ? error : error?.message) || undefined
}
