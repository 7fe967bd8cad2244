import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DEBOUNCE, debounce, THROTTLE, throttle } from './rateLimit'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

type Wrap = (run: (call: number) => void) => (call: number) => unknown

test.each<[string, Wrap, number[], number[][]]>([
  // when it is called, and which call ran when
  [
    'THROTTLE leading',
    (run) => THROTTLE(run),
    [0, 400, 900, 1001],
    [
      [0, 0],
      [1001, 1001],
    ],
  ],
  ['THROTTLE trailing', (run) => THROTTLE(run, 1000, 'trailing'), [0, 400, 900], [[0, 1000]]],
  [
    'throttle',
    (run) => throttle(run),
    [0, 200, 300, 301, 500],
    [
      [0, 0],
      [301, 301],
    ],
  ],
  ['DEBOUNCE', (run) => DEBOUNCE(run), [0, 200, 400], [[400, 900]]],
  [
    'debounce',
    (run) => debounce(run),
    [0, 300, 700, 1300],
    [
      [0, 0],
      [1300, 1300],
    ],
  ],
  ['debounce trailing', (run) => debounce(run, 500, false), [0, 300, 700], [[700, 1200]]],
])('%s runs the right calls at the right times', (_name, wrap, calls, runs) => {
  const began = Date.now()
  const ran: number[][] = []
  const wrapped = wrap((call) => ran.push([call, Date.now() - began]))
  for (const at of calls) {
    vi.advanceTimersByTime(began + at - Date.now())
    wrapped(at)
  }
  vi.runAllTimers()
  expect(ran).toEqual(runs)
})

test("a throttled handler that throws doesn't block later calls, and a blocked call gives false", () => {
  const save = THROTTLE(() => {
    throw new Error('offline')
  })
  expect(save).toThrow('offline')
  expect(save()).toBe(false)
  vi.advanceTimersByTime(1000)
  expect(save).toThrow('offline')
})
