import { expect, test, vi } from 'vitest'

const { CLOCK } = process.env

test.runIf(CLOCK)('it is the moment that CLOCK names, also after a test with a time of its own', () => {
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
