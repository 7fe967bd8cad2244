/** A window that goes, or a page of this one, may still be letting go (ms). */
const patience = 1000

const isHeld = async (name: string) => !!(await navigator.locks.query()).held?.some((lock) => lock.name === name)

/**
 * For what two windows of a browser would write over each other: one of them has it until it calls what is answered here,
 * the others get nothing. Without locks, over http, nobody can tell.
 */
export async function takeWindowLock(name: string): Promise<(() => void) | undefined> {
  if (!navigator.locks) return () => {}
  const waiting = new AbortController()
  // A busy device hands out a free lock late: only one that somebody holds isn't worth waiting for.
  const asking = setInterval(async () => (await isHeld(name)) && waiting.abort(), patience)
  return new Promise<(() => void) | undefined>((resolve) => {
    const hold = () => new Promise<void>((end) => resolve(end))
    navigator.locks.request(name, { signal: waiting.signal }, hold).catch(() => resolve(undefined))
  }).finally(() => clearInterval(asking))
}
