import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getCurrentMonthLast, getEndTime, getLast3Month, getStartTime, firstDay, yesterday } from './dateRangeHelpers'
import {
  convertUTCTimeToLocalTime,
  formatDate,
  formatTime,
  GET_CURRENT_DATE,
  GET_DAY,
  getBeginningDate,
  GetDateTime,
  getFirstDayOfWeek,
  getMonthDay,
  getTime,
  IS_DATE_FORMAT,
  speacialAddTime,
  utcTime,
} from './dates'
import { GetDateTime as withHyphens } from './dateTimeHelper'
import { getUTCEnd, getUTCStart, GetUTCDateDayN, GetUTCDateStr, isUtcDate } from './utcTexts'

const morning = new Date(2024, 2, 5, 9, 3, 7, 250)

beforeEach(() => void vi.useFakeTimers({ now: morning }))
afterEach(() => void vi.useRealTimers())

test.each([
  ['dateTime', '2024/03/05 09:03:07', '2024-03-05 09:03:07'],
  ['date', '2024/03/05', '2024-03-05'],
  ['month', '2024/03', '2024-03'],
  ['monthDate', '2024/03/05 09:03', '2024-03-05 09:03'],
] as const)('GetDateTime writes a date in the form %s', (form, slashes, hyphens) => {
  expect([GetDateTime(morning, form), GetDateTime(undefined, form)]).toEqual([slashes, slashes])
  expect(withHyphens('2024-03-05 09:03:07', form)).toBe(hyphens)
})

test.each([
  ['3000-01-01T00:00:00', '', '3000-01-01 00:00:00'],
  [new Date(3000, 0, 1), '', '3000-01-01 00:00:00'],
  ['0001-01-01T00:00:00', '', '1-01-01 00:00:00'],
  [new Date(3000, 0, 1).getTime(), '3000/01/01 00:00:00', '3000-01-01 00:00:00'],
  ['2024-05-01T08:13:22.0001234', '2024/05/01 08:13:22', '2024-05-01 08:13:22'],
  ['', '', ''],
  [null, '', ''],
])('GetDateTime shows "never" and "forever" as blank, and withHyphens as dates: %s', (value, slashes, hyphens) => {
  expect([GetDateTime(value), withHyphens(value)]).toEqual([slashes, hyphens])
})

test('each small date helper writes its own form of a date', () => {
  expect([utcTime(morning), utcTime(''), getMonthDay('2024-03-09T10:00:00'), getMonthDay(morning, '/')]).toEqual([
    '2024.03.05',
    '2024.03.05',
    '03-09',
    '03/05',
  ])
  expect([formatDate(morning), formatTime(morning, '-'), getTime(morning), GET_CURRENT_DATE()]).toEqual([
    '2024/03/05',
    '2024-03-05 09:03:07',
    '2024-03-05 09:03',
    '2024-03-05 09:03',
  ])
  expect([getBeginningDate(), speacialAddTime()]).toEqual(['2024/03/01', '2024-03-06'])
  expect(convertUTCTimeToLocalTime(new Date(2024, 2, 6, 4).toISOString())).toBe('2024-03-06 04:00')
  expect(convertUTCTimeToLocalTime('')).toBe('-')
  expect([null, undefined, '', 'x'].flatMap((none) => [formatDate(none), formatTime(none), getTime(none)])).toEqual(
    Array(12).fill('-'),
  )
})

test('getFirstDayOfWeek returns the Monday, and moves the given date there', () => {
  const sunday = new Date(2024, 2, 3, 12)
  expect([getFirstDayOfWeek(sunday), sunday.getDate()]).toEqual(['2024/2/26', 26])
})

test('IS_DATE_FORMAT accepts a date, but not a number', () => {
  expect(['2024-03-05', '5', 5, '', null, undefined, '门店'].filter(IS_DATE_FORMAT)).toEqual(['2024-03-05'])
})

test('GET_DAY returns the day that is a number of days from now', () => {
  expect(GET_DAY(-6)).toEqual(new Date(2024, 1, 28, 9, 3, 7, 250))
  expect(GET_DAY(1, 'begin')).toEqual(new Date(2024, 2, 6))
  expect(GET_DAY(0, 'end')).toEqual(new Date(2024, 2, 5, 23, 59, 59, 999))
})

test('the start and end of a local day are returned as UTC texts', () => {
  const start = new Date(2024, 2, 5).toISOString()
  const end = new Date(2024, 2, 5, 23, 59, 59).toISOString()
  expect([GetUTCDateStr(morning, 'start'), GetUTCDateDayN(0, 'start'), getUTCStart(0)]).toEqual([start, start, start])
  expect([GetUTCDateStr(morning, 'end'), GetUTCDateDayN(0, 'end'), getUTCEnd(0)]).toEqual([end, end, end])
  expect(GetUTCDateDayN(-5)).toBe(new Date(2024, 1, 29, 9, 3, 7).toISOString())
  expect([GetUTCDateStr(''), morning.getHours()]).toEqual(['', 9])
  expect(['2024-03-05T01:03:07Z', start, '2024-03-05'].map(isUtcDate)).toEqual([true, false, false])
})

test('the date helpers of the reports return the right periods', () => {
  expect([getStartTime(morning), getEndTime(morning)]).toEqual(['2024/3/5 00:00:00', '2024/3/5 23:59:59'])
  expect(yesterday()).toBe('2024/3/4')
  expect([firstDay(morning), getCurrentMonthLast('2024-02-10')]).toEqual(['2024/3/01 00:00:00', '2024/02/29 23:59:59'])
  expect(getLast3Month()).toEqual({ startDate: '2024/02/01 00:00:00', endDate: '2024/02/29 23:59:59' })
  vi.setSystemTime(new Date(2024, 0, 31))
  expect(getLast3Month()).toEqual({ startDate: '2023/12/01 00:00:00', endDate: '2023/12/31 23:59:59' })
})
