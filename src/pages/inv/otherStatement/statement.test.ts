import { expect, test } from 'vitest'
import { daysOf, type Period } from '@/lists'
import { effectiveTimes } from './statements'

test.each<[Period, from: string, to: string]>([
  ['today', '2026-03-01 00:00:00', '2026-03-01 09:30:00'],
  ['yesterday', '2026-02-28 00:00:00', '2026-02-28 23:59:59'],
  ['last7days', '2026-02-22 23:59:59', '2026-03-01 23:59:59'],
  ['last30days', '2026-01-30 09:30:00', '2026-03-01 09:30:00'],
])('%s covers its time', (period, from, to) => {
  const now = new Date('2026-03-01 09:30:00')
  expect(effectiveTimes(daysOf(period, now), period, now)).toEqual({
    effectiveTimeStart: new Date(from),
    effectiveTimeEnd: new Date(to),
  })
})
