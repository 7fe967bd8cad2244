import { expect, test } from 'vitest'
import { daysOfFans, daysOfMembers, followedSince, numbersOf } from './bounds'

const now = new Date(2027, 2, 31, 15)
const at = (...parts: [year: number, month: number, day: number, hour?: number, minute?: number, second?: number]) =>
  new Date(...parts).toISOString()
const quick = (text: string) => ({ quick: text, from: '', to: '' })

test.each([
  ['今日', at(2027, 2, 31), at(2027, 2, 31, 23, 59, 59)],
  ['近7天', at(2027, 2, 25), at(2027, 3, 1, 23, 59, 59)],
  ['本月', at(2027, 2, 1), at(2027, 2, 31, 23, 59, 59)],
  ['今年', at(2027, 0, 1), at(2027, 3, 1, 23, 59, 59)],
  ['', '', ''],
])('the filter for fans of "%s" has the right first and last moment', (text, begin, end) =>
  expect(daysOfFans(quick(text), now)).toEqual([begin, end]),
)

test('custom days are whole, an open end means tomorrow, and an open start means long ago', () => {
  expect(daysOfFans({ quick: '', from: '2027-03-01', to: '2027-03-02' }, now)).toEqual([
    at(2027, 2, 1),
    at(2027, 2, 2, 23, 59, 59),
  ])
  expect(daysOfFans({ quick: '', from: '2027-03-01', to: '' }, now)[1]).toBe(at(2027, 3, 1, 23, 59, 59))
  expect(daysOfFans({ quick: '', from: '', to: '2027-03-02' }, now)[0]).toBe(at(1970, 9, 1))
  expect(daysOfMembers({ quick: '', from: '', to: '2027-03-02' }, now)).toEqual({
    startValue: null,
    endValue: at(2027, 2, 2, 23, 59, 59),
  })
  expect(daysOfMembers(quick('近30天'), now)).toEqual({
    startValue: at(2027, 2, 2),
    endValue: at(2027, 2, 31, 23, 59, 59),
  })
})

test('one month before 31 March is 3 March, because February has no 31st', () => {
  expect(followedSince('1个月', now)).toBe(at(2027, 2, 3))
  expect(followedSince('2年以上', now)).toBe(at(2025, 2, 31))
})

test.each([
  [quick('100-500'), { startValue: 100, endValue: 500 }],
  [quick('0-10'), { startValue: 0, endValue: 10 }],
  [quick('1000以上'), { startValue: 1000, endValue: null }],
  [quick('不限'), null],
  [
    { quick: '', from: '', to: '0' },
    { startValue: null, endValue: 0 },
  ],
])('the choice %o filters by the right range of numbers', (choice, bounds) => expect(numbersOf(choice)).toEqual(bounds))
