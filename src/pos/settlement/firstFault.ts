import type { Translate } from '@/api'

/** Returns a message if something is in the way, else nothing. Changes neither goods nor money of the sale. */
export type Check = (t: Translate) => Promise<string | undefined> | string | undefined

/**
 * All checks start together, and the first fault in their order counts, however late its answer came. A question that
 * fails counts as its check's fault, and is thrown.
 */
export async function firstFault(checks: Check[], t: Translate): Promise<string | undefined> {
  const running = checks.map(async (check) => check(t))
  // After the first fault nobody waits for the other checks. Without this line their errors would be reported as unhandled.
  for (const one of running) one.catch(() => {})
  for (const one of running) {
    const fault = await one
    if (fault) return fault
  }
  return undefined
}
