import { expect, test, vi } from 'vitest'
import { oneTap } from './oneTap'

test('a double tap adds one piece, however fast the first one is added', async () => {
  vi.useFakeTimers({ toFake: ['performance'] })
  const add = vi.fn(() => Promise.resolve(true))
  const tap = oneTap(add)
  const taps = []
  for (const pause of [0, 300, 300, 600]) {
    vi.advanceTimersByTime(pause)
    taps.push(await tap())
  }
  vi.useRealTimers()
  expect(taps).toEqual([true, undefined, undefined, true])
})
