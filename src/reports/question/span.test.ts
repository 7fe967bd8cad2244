import { expect, test } from 'vitest'
import { withinYear } from './span'

test.each([
  ['a leap year', new Date(2024, 0, 1), new Date(2024, 11, 31), true],
  ['a year from any day', new Date(2026, 2, 5), new Date(2027, 2, 4), true],
  ['a day more', new Date(2026, 2, 5), new Date(2027, 2, 5), false],
])('the limit of one year for a report: %s', (_case, from, to, isIt) =>
  expect(withinYear([from, to], (_key, text) => text)).toBe(isIt),
)
