/*
 * Pins the start and end of four periods for one fixed moment, 1 March 2026 at 09:30, so every row
 * but today's crosses a month end.
 */
import { expect, test } from 'vitest'
import { periods } from './periods'

test.each([
  ['今天', 0, '2026-03-01 00:00:00', '2026-03-01 09:30:00'],
  ['昨天', 1, '2026-02-28 00:00:00', '2026-02-28 23:59:59'],
  ['7天', 2, '2026-02-22 23:59:59', '2026-03-01 23:59:59'],
  ['30天', 3, '2026-01-30 09:30:00', '2026-03-01 09:30:00'],
])('%s covers its days', (_name, tab, from, to) => {
  expect(periods[tab].of(new Date('2026-03-01 09:30:00'))).toEqual([new Date(from), new Date(to)])
})
