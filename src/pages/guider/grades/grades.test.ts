import { expect, test } from 'vitest'
import { monthOf, timeLeft } from './grades'

test('a challenge counts down to its end, and shows the service’s month on every device', () => {
  const now = Date.parse('2026-12-24T00:00:00Z')
  expect(timeLeft('2026-12-25T02:03:04Z', now)).toEqual({ day: '01', hour: '02', minute: '03', second: '04' })
  expect(timeLeft('2026-12-24T00:00:00Z', now)).toBeUndefined()
  expect(monthOf({ challengeMonth: '2026-03-01T00:00:00Z' })).toBe(3)
})
