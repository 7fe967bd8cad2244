import { expect, test } from 'vitest'
import { customPeriod, periodOf } from './periods'

const january = new Date(2027, 0, 15, 9)
test.each([
  ['today', 0, '2027/01/15', '2027/01/15', 0],
  ['yesterday', 1, '2027/01/14', '2027/01/14', 0],
  ['this month, to its last day', 2, '2027/01/01', '2027/01/31', 1],
  ['last month, in the year before', 3, '2026/12/01', '2026/12/31', 1],
] as const)("the period of the machine home's figures: %s", (_case, index, startDate, endDate, dateType) => {
  expect(periodOf(index, january)).toEqual({ startDate, endDate, dateType })
})
test('a custom period is shown by the day, even if it is a single day', () =>
  expect(customPeriod(january, january).dateType).toBe(1))
