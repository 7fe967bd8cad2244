import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { DateValue } from './dateText'
import { dayText, fullDayText, fullMomentText, momentText, plainDay, spanText } from './dayText'

beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 11, 24, 14, 5) }))
afterEach(() => void vi.useRealTimers())

test.each<[DateValue, day: string, moment: string]>([
  [new Date(2026, 0, 5, 9, 3, 7), '01-05', '01-05 09:03'],
  ['2026-12-24 09:03:07', '12-24', '12-24 09:03'],
  ['2026/12/24', '12-24', '12-24 00:00'],
  ['2025-12-31T23:59:59', '2025-12-31', '2025-12-31 23:59'],
  [new Date(2027, 0, 1).getTime(), '2027-01-01', '2027-01-01 00:00'],
  // The back end's times are in the user's time zone.
  [new Date(2026, 0, 1, 4).toISOString(), '01-01', '01-01 04:00'],
])('%s is written correctly as a day and as a moment', (value, day, moment) => {
  expect([dayText(value), momentText(value)]).toEqual([day, moment])
})

test('a date without a time is the same day on a device in America', () => {
  vi.stubEnv('TZ', 'America/New_York')
  expect([new Date().getTimezoneOffset(), dayText('2026-12-01')]).toEqual([300, '12-01'])
  vi.unstubAllEnvs()
})

test('a missing date is shown as missing, and never as today', () => {
  const missing = ['', null, undefined, '门店', '3000-12-31T00:00:00Z', '0001-01-01T00:00:00']
  const forms = [dayText, momentText, fullDayText, fullMomentText]
  expect(new Set(forms.flatMap((form) => missing.map(form)))).toEqual(new Set(['-']))
  expect(new Set(missing.map(plainDay))).toEqual(new Set(['']))
  expect(forms.map((form) => form('2026-12-24 09:03:07'))).toEqual([
    '12-24',
    '12-24 09:03',
    '2026/12/24',
    '2026/12/24 09:03:07',
  ])
})

test.each([
  ['2026-12-01', '2026-12-05T23:59:59', '12-01 – 12-05'],
  ['2026-12-24 00:00:00', '2026-12-24 23:59:59', '12-24'],
  ['2025-12-28', '2026-01-03', '2025-12-28 – 2026-01-03'],
  ['2026-12-01', '3000-12-31', '12-01 – …'],
  ['', '2025-01-03', '… – 2025-01-03'],
  [null, undefined, '-'],
])('spanText writes the period from %s to %s', (from, to, text) => expect(spanText([from, to])).toBe(text))
