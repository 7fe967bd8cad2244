import { expect, test } from 'vitest'
import type { Period } from '@/lists'
import { earningsPeriod, untilToday } from './periods'

const at = (text: string) => new Date(`${text}T10:00:00`)
const local = (text: string) => new Date(text).toLocaleString('sv')

test.each<[Period, string, string, string]>([
  ['today', '2026-12-24', '2026-12-24', '2026-12-24'],
  ['yesterday', '2027-01-01', '2026-12-31', '2026-12-31'],
  // A week begins on Monday, and ends on Sunday.
  ['thisWeek', '2027-01-03', '2026-12-28', '2027-01-03'],
  ['last7days', '2027-01-02', '2026-12-27', '2027-01-02'],
  ['thisMonth', '2026-12-24', '2026-12-01', '2026-12-24'],
  ['thisYear', '2026-12-24', '2026-01-01', '2026-12-24'],
])('orders of %s, asked on %s, are those from %s to %s', (period, now, from, until) => {
  expect(untilToday(period, at(now)).map(local)).toEqual([`${from} 00:00:00`, `${until} 23:59:59`])
})

test.each([
  [0, '2026-05-30', '2026/5/30', '2026/5/30'],
  [1, '2026-12-24', '2026/12/1', '2026/12/31'],
  [2, '2026-05-30', '2026/2/27', '2026/5/30'],
  [2, '2026-05-31', '2026/2/28', '2026/5/31'],
  [2, '2026-02-15', '2025/11/15', '2026/2/15'],
  [3, '2026-03-31', '2025/9/30', '2026/3/31'],
  [4, '2026-12-24', '2026/1/1', '2026/1/31'],
  [15, '2026-12-24', '2026/12/1', '2026/12/31'],
  [15, '2027-01-02', '2026/12/1', '2026/12/31'],
])('commissions of period %i, asked on %s, are those from %s to %s', (type, now, from, until) => {
  expect(earningsPeriod(type, at(now))).toEqual({ startDate: `${from} 00:00:00`, endDate: `${until} 23:59:59` })
})
