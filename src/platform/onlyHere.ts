/** A window that goes, or a page of this one, may still be letting go (ms). */
const patience = 1000

/**
 * For what two windows of a browser would write over each other: one of them has it until it calls what is answered here,
 * the others get nothing. Without locks, over http, nobody can tell.
 */
export async function onlyHere(name: string): Promise<(() => void) | undefined> {
  if (!navigator.locks) return () => {}
  const waiting = new AbortController()
  setTimeout(() => waiting.abort(), patience)
  return new Promise((resolve) => {
    const hold = () => new Promise<void>((end) => resolve(end))
    navigator.locks.request(name, { signal: waiting.signal }, hold).catch(() => resolve(undefined))
  })
}
