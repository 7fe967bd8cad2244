import { expect, test } from 'vitest'
import { withinYear } from './span'

test.each([
  ['a leap year', [2024, 0, 1], [2024, 11, 31], true],
  ['a year from any day', [2026, 2, 5], [2027, 2, 4], true],
  ['a day more', [2026, 2, 5], [2027, 2, 5], false],
] as const)('%s', (_case, from, to, isIt) =>
  expect(withinYear([new Date(...from), new Date(...to)], (_key, text) => text)).toBe(isIt),
)
