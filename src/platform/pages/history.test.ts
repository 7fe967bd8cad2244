import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { BrowserHistory } from './history'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A simulated app in a browser that goes back after `late` ms. */
function app(late: number) {
  const entries = [{ depth: 1 }]
  vi.spyOn(history, 'state', 'get').mockImplementation(() => entries.at(-1))
  vi.spyOn(history, 'replaceState').mockImplementation(
    (state) => void entries.splice(-1, 1, state as { depth: number }),
  )
  vi.spyOn(history, 'pushState').mockImplementation((state) => void entries.push(state as { depth: number }))
  let popped: (event: PopStateEvent) => unknown
  vi.spyOn(window, 'addEventListener').mockImplementation((_name, listener) => (popped = listener as typeof popped))
  function go(steps = 0) {
    // The browser fixes the target at once, whatever entries are added meanwhile.
    const left = entries.length + steps
    setTimeout(() => {
      entries.length = left
      popped(new PopStateEvent('popstate', { state: entries.at(-1) }))
    }, late)
  }
  vi.spyOn(history, 'go').mockImplementation(go)

  let depth = 1
  const back = vi.fn(() => show(depth - 1))
  const followed = new BrowserHistory({ depth: () => depth, address: () => '', back, open: vi.fn() })
  function show(next: number) {
    depth = next
    void followed.follow()
  }
  return { show, back, go, entries }
}

test.each([
  ['at the first page', 1, 600],
  ['at the first page of a device that stands still', 1, 2000],
  ['further on', 2, 600],
])(
  'a sheet opened while the browser is still going back stays until the user goes back: %s',
  async (_where, page, late) => {
    const { show, back, go, entries } = app(late)
    for (const depth of [page, page + 1, page, page + 1]) {
      show(depth)
      await vi.advanceTimersByTimeAsync(300)
    }
    await vi.advanceTimersByTimeAsync(5000)
    expect(back).not.toHaveBeenCalled()
    // Otherwise "back" would leave the app.
    expect(entries).toHaveLength(page + 1)
    go(-1)
    await vi.advanceTimersByTimeAsync(5000)
    expect(back).toHaveBeenCalledTimes(1)
    expect(entries).toHaveLength(page)
  },
)
