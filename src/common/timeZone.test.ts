import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { GET_ZERO_HOUR_BY_TIMEZONE, setUserTimeZone, TIMEZONE_TRANS } from './timeZone'

beforeEach(() => void vi.useFakeTimers({ now: new Date('2024-03-04T18:30:00.500Z') }))
afterEach(() => {
  vi.useRealTimers()
  setUserTimeZone(() => undefined)
})

test.each([
  // the user's zone, days from now, when that day begins for the user
  [8, 0, '2024-03-04T16:00:00.000Z'],
  [8, -6, '2024-02-27T16:00:00.000Z'],
  [0, 0, '2024-03-04T00:00:00.000Z'],
  [5.5, 1, '2024-03-05T18:30:00.000Z'],
  [-5, 1, '2024-03-05T05:00:00.000Z'],
])('in zone %s the day that is %s days from now begins at %s, wherever the device is', (zone, days, start) => {
  setUserTimeZone(() => zone)
  expect(TIMEZONE_TRANS(days)).toEqual(new Date(start))
})

test('converts a time to the user’s time zone and back', () => {
  setUserTimeZone(() => 3)
  const moment = new Date('2024-03-04T18:30:00.500Z')
  const shown = TIMEZONE_TRANS(moment) as Date
  expect([shown.getDate(), shown.getHours(), shown.getMinutes()]).toEqual([4, 21, 30])
  expect(TIMEZONE_TRANS(shown, { isReverse: true })).toEqual(new Date('2024-03-04T18:30:00Z'))
  expect(TIMEZONE_TRANS('2024-03-04T18:30:00Z')).toEqual(shown)
})

test('TIMEZONE_TRANS returns midnight or the time of day, as `isZeroHour` says', () => {
  setUserTimeZone(() => -new Date().getTimezoneOffset() / 60)
  expect(TIMEZONE_TRANS(0, { isZeroHour: false })).toEqual(new Date('2024-03-04T18:30:00Z'))
  expect(TIMEZONE_TRANS(new Date(2024, 2, 4, 18), { isZeroHour: true })).toEqual(new Date(2024, 2, 4))
  expect(GET_ZERO_HOUR_BY_TIMEZONE(new Date(2024, 2, 4, 18), 8)).toEqual(new Date('2024-03-03T16:00:00Z'))
})

test('an empty value stays empty, and without a user the device’s time zone is used', () => {
  expect([TIMEZONE_TRANS(''), TIMEZONE_TRANS(null)]).toEqual(['', ''])
  expect(TIMEZONE_TRANS(new Date(2024, 2, 4, 18))).toEqual(new Date(2024, 2, 4, 18))
})
