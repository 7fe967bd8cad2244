import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { takeWindowLock } from './takeWindowLock'

/** The browser's locks: another window holds "till", and a free lock is granted only after `wait` ms. */
function browserWith(wait: number, held: string[]) {
  const request = (name: string, { signal }: { signal: AbortSignal }, hold: () => Promise<void>) =>
    new Promise((resolve, reject) => {
      signal.addEventListener('abort', () => reject(signal.reason))
      if (!held.includes(name)) setTimeout(() => resolve(hold()), wait)
    })
  const query = async () => ({ held: held.map((name) => ({ name })) })
  Object.defineProperty(navigator, 'locks', { value: { request, query }, configurable: true })
}
beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  Reflect.deleteProperty(navigator, 'locks')
})

test.each([
  ['free, on a device that is busy for half a minute', [], 'here'],
  ['held by another window', ['till'], 'elsewhere'],
])('a window gets a lock only if no other window holds it: the lock is %s', async (_case, held, where) => {
  browserWith(30_000, held)
  const answer = takeWindowLock('till').then((end) => (end ? 'here' : 'elsewhere'))
  await vi.advanceTimersByTimeAsync(where === 'here' ? 30_000 : 1000)
  expect(await answer).toBe(where)
  expect(vi.getTimerCount()).toBe(0)
})
