import { expect, test } from 'vitest'
import { dashboardPeriods } from './periods'

test.each([
  [[2025, 0, 1], '2025-01-01至2025-01-01', '2025-01-01至2025-01-01', '2024-01-01至2024-12-31'],
  [[2025, 0, 2], '2025-01-01至2025-01-01', '2025-01-01至2025-01-02', '2024-01-01至2024-12-31'],
  [[2025, 1, 10], '2025-01-01至2025-02-09', '2025-01-01至2025-02-10', '2025-01-01至2025-01-31'],
  [[2025, 2, 1], '2025-01-01至2025-02-28', '2025-01-01至2025-03-01', '2025-01-01至2025-02-28'],
] as [[number, number, number], string, string, string][])(
  'on %j each period of the dashboards has the right first and last day',
  (date, untilYesterday, untilToday, untilLastMonth) => {
    expect(dashboardPeriods(new Date(...date))).toEqual({ untilYesterday, untilToday, untilLastMonth })
  },
)
