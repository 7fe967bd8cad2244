import { expect, test } from 'vitest'
import { FLOAT_CALC } from './floatCalc'
import { divide } from './posArithmetic'

test.each([
  ['add', 0.1, 0.2, 0.3],
  ['add', '', null, 0],
  ['subtract', '1.5', 0.25, 1.25],
  ['subtract', 0.3, 0.1, 0.2],
  ['multiply', 0.1, 0.2, 0.02],
  ['multiply', 19.9, 100, 1990],
  ['multiply', 1.1, 1.1, 1.21],
  ['multiply', 1e-7, 3, 3e-7],
  ['multiply', 0, -5, 0],
  ['divide', 4.35, 3, 1.45],
  ['divide', 1, 3, 1 / 3],
  ['divide', 5, 0, 0],
  ['divide', 0, 5, 0],
  ['add', 'abc', 1, NaN],
] as const)('FLOAT_CALC can %s %s and %s without rounding errors', (operation, a, b, result) =>
  expect(FLOAT_CALC[operation](a, b)).toBe(result),
)

test("the till's own division by 0 returns Infinity, or NaN for 0 / 0", () => {
  expect([divide(1.5, 0.25), divide(5, 0), divide(0, 0)]).toEqual([6, Infinity, NaN])
})
