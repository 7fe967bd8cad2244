import { expect, test, vi } from 'vitest'

const { CLOCK } = process.env

test.runIf(CLOCK)('the time is the one that CLOCK sets, even after a test with its own time', () => {
  const hour = 3_600_000
  const isNow = () => [Date.now(), new Date().getTime()].every((now) => Math.abs(now - Date.parse(CLOCK!)) < 2 * hour)
  const seen = [isNow()]
  for (const begin of [() => vi.setSystemTime(0), () => vi.useFakeTimers({ now: 0 })]) {
    begin()
    seen.push(isNow())
    vi.useRealTimers()
    seen.push(isNow())
  }
  expect(seen).toEqual([true, false, true, false, true])
})
