import { expect, test } from 'vitest'
import { momentOf } from './clock'

test.each<[text: string, zone: Parameters<typeof momentOf>[1], moment: string]>([
  ['2026-03-01T10:00:00.000Z', undefined, '2026-03-01T10:00:00.000Z'],
  ['2026/03/01T10:00:00.000Z', 'retailer', '2026-03-01T10:00:00.000Z'],
  ['2026/3/1 10:00:00', undefined, '2026-03-01T02:00:00.000Z'],
  ['2026-03-01 16:00:00', 'utc', '2026-03-01T16:00:00.000Z'],
  ['2026-3-1', undefined, '2026-02-28T16:00:00.000Z'],
])('the time %s, read in the zone %s, is %s', (text, zone, moment) => {
  expect(new Date(momentOf(text, zone)).toISOString()).toBe(moment)
})
