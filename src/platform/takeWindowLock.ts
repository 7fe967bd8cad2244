/** How long (ms) to wait for a window or page that is just closing. */
const patience = 1000

const isHeld = async (name: string) => !!(await navigator.locks.query()).held?.some((lock) => lock.name === name)

/**
 * For work that two windows of a browser must not do at once. Resolves to a function that releases the lock, or to
 * undefined when another window has it. Without the browser's locks (over http) every window gets the lock.
 */
export async function takeWindowLock(name: string): Promise<(() => void) | undefined> {
  if (!navigator.locks) return () => {}
  const waiting = new AbortController()
  // A busy device may grant even a free lock late, so only give up when another window really holds it.
  const timer = setInterval(async () => (await isHeld(name)) && waiting.abort(), patience)
  return new Promise<(() => void) | undefined>((resolve) => {
    const hold = () => new Promise<void>((end) => resolve(end))
    navigator.locks.request(name, { signal: waiting.signal }, hold).catch(() => resolve(undefined))
  }).finally(() => clearInterval(timer))
}
