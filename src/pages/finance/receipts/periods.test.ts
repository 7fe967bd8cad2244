import { expect, test } from 'vitest'
import { boundsOf, labelOf, startOf, wholeMonth } from './periods'

const now = new Date(2024, 2, 13, 15, 30)
test.each([
  ['a month of last year', 3, new Date(2023, 11, 9), ['2023-11-30 16:00:00', '2023-12-31 15:59:59'], '2023年 12月'],
  ['this month ends today', 3, now, ['2024-02-29 16:00:00', '2024-03-13 15:59:59'], '2024年 03月'],
  ['today ends now', 1, now, ['2024-03-13 00:00:00', '2024-03-13 15:30:00'], '2024-03-13'],
  [
    'an earlier day ends at its end',
    1,
    new Date(2024, 1, 29),
    ['2024-02-29 00:00:00', '2024-02-29 23:59:59'],
    '2024-02-29',
  ],
  ['this week goes on past today', 2, now, ['2024-03-11 00:00:00', '2024-03-17 23:59:59'], '2024-03-11 – 2024-03-17'],
  ['last year', 4, new Date(2023, 5, 1), ['2023-01-01 00:00:00', '2023-12-31 23:59:59'], '2023年'],
  ['this year ends now', 4, now, ['2024-01-01 00:00:00', '2024-03-13 15:30:00'], '2024年'],
] as const)(
  'a period of receipts has the right bounds and label: %s',
  (_name, mode, day, [startDate, endDate], label) => {
    const start = startOf(mode, day)
    expect(boundsOf(mode, start, now)).toEqual({ startDate, endDate })
    expect(labelOf(mode, start)).toBe(label)
  },
)
test('the list of receipts begins with a whole month, not only with its days until today', () =>
  expect(wholeMonth(startOf(3, now))).toEqual({ startDate: '2024-02-29 16:00:00', endDate: '2024-03-31 15:59:59' }))
