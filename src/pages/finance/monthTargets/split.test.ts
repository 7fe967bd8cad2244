import { expect, test } from 'vitest'
import {
  addsUp,
  evenly,
  shareByWeight,
  shareEvenly,
  sumOf,
  withDay,
  withMode,
  withMonth,
  withPlan,
  withWeights,
  type Split,
} from './split'
import { compareDate, getDaysInMonth, GetWeekDate, weekdayOf } from './weeks'

const runs = (values: number[]) =>
  values.reduce<[number, number][]>((all, value) => {
    const last = all[all.length - 1]
    if (last?.[0] === value) last[1]++
    else all.push([value, 1])
    return all
  }, [])
const ones = Array<number>(30).fill(1)

test.each([
  [
    '1,000 over 30 days by weight',
    () => shareByWeight(1000, ones, 2),
    [
      [33.34, 29],
      [33.14, 1],
    ],
    1000,
  ],
  [
    '1,000 evenly',
    () => shareEvenly(1000, 30, 2),
    [
      [33.34, 10],
      [33.33, 20],
    ],
    1000,
  ],
  [
    '100 pieces by weight',
    () => shareByWeight(100, ones, 0),
    [
      [4, 25],
      [0, 5],
    ],
    100,
  ],
  [
    '100 pieces evenly',
    () => shareEvenly(100, 30, 0),
    [
      [4, 10],
      [3, 20],
    ],
    100,
  ],
  ['no weight at all', () => shareByWeight(1000, Array(30).fill(0), 2), [[0, 30]], 0],
  ['half a weight without decimals counts as one', () => shareByWeight(10, [0.5, 1], 0), [[5, 2]], 10],
])('a month’s target is split into days: %s', (_name, share, expected, total) => {
  expect(runs(share())).toEqual(expected)
  expect(sumOf(share())).toBe(total)
})

test('a weekend day with double weight gets twice the target, and the last day gets what is left', () => {
  const split: Split = { mode: 2, month: 1000, days: [...ones], weights: [...ones] }
  const { days } = withWeights(split, (index) => (weekdayOf(2024, 9, index) > 4 ? 2 : 1), 2)
  expect([days[0], days[1], days[29], sumOf(days)]).toEqual([51.29, 25.65, 25.39, 1000])
})

test('typed days add up to the month’s target, and a changed target is split only by weights', () => {
  const typed: Split = { mode: 1, month: 1000, days: Array(30).fill(''), weights: Array(30).fill(0) }
  expect(withDay(typed, 3, '50', 2)).toMatchObject({ month: 50 })
  const apart = withMonth(typed, 2000, 2)
  expect([apart.days, addsUp(apart)]).toEqual([typed.days, false])
  const weighted = withMode(typed, 2, 2)
  expect([sumOf(weighted.days), sumOf(withMonth(weighted, 90, 2).days)]).toEqual([1000, 90])
  expect(addsUp(evenly(apart, 2))).toBe(true)
  expect(withMode(weighted, 1, 2)).toMatchObject({ month: 1000, days: typed.days })
  const planned = withPlan(typed, { tacticId: 7, tacticName: '月初' }, new Map([[1, 3]]), 2)
  expect([planned.mode, planned.weights.slice(0, 2), sumOf(planned.days)]).toEqual([3, [3, 1], 1000])
})

test.each([
  [2021, 2, 4, 28, [0, 6]],
  [2024, 9, 6, 30, [6, 0]],
  [2024, 2, 5, 29, [3, 3]],
  [2026, 12, 5, 31, [1, 3]],
])('%i-%i has its weeks from Monday to Sunday', (year, month, weeks, days, [first, last]) => {
  const table = GetWeekDate(year, month)
  expect([table.length, table.flatMap((week) => week.days.filter((day) => day !== undefined)).length]).toEqual([
    weeks,
    days,
  ])
  expect([table[0].days.indexOf(0), table[weeks - 1].days.indexOf(days - 1)]).toEqual([first, last])
  expect(table[weeks - 1].endtime).toBe(getDaysInMonth(year, month)[days - 1])
})
test('a day is the same however it is written', () => {
  expect([
    compareDate('2024/9/01', '2024/09/01 08:00:00'),
    compareDate('2024/9/01', '2024/9/02'),
    compareDate('', ''),
    compareDate('bald', 'bald'),
  ]).toEqual([true, false, false, false])
})
