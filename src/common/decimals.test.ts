import { expect, test } from 'vitest'
import { SET_DECIMAL_PLACES } from './decimals'

test.each([
  // value, places, mode, result
  [2.5, 2, '1', '2.50'],
  [7, 2, '1', '7.00'],
  [1.25, 2, '6', 1.25],
  ['3.14159', 2, '1', '3.14'],
  ['3.14159', 2, '6', '3.14'],
  ['3.14159', 2, '2', '3.15'],
  [1.2349, 2, '6', '1.23'],
  [2.996, 2, '6', '3.00'],
  [199.995, 2, '6', '200.00'],
  [-0.996, 2, '6', '-1.00'],
  [-3.7, 0, '1', '-3'],
  [9.7, 0, '6', 10],
  [-3.7, 0, '6', -4],
  [-0.7, 0, '6', -1],
  [-0.2, 0, '6', 0],
  [1e-7, 2, '1', '0.00'],
  ['', 2, '1', undefined],
  // Calculated numbers have binary rounding errors.
  [27.25 / 1.09, 2, '1', '25.00'],
  [1_000_000.7 + 0.1, 2, '1', '1000000.80'],
  [12.3 + 7.1 + 5.9, 1, '1', 25.3],
  // A chain may not have set any of these parameters.
  [1.296, '', '', 1.296],
  [1.291, 2, '', '1.29'],
  [103.6, null, '6', '103.60'],
  [null, 2, '1', undefined],
])('SET_DECIMAL_PLACES rounds %s to %s places in mode %s', (value, places, mode, result) => {
  expect(SET_DECIMAL_PLACES(value, places, mode)).toBe(result)
})

test("SET_DECIMAL_PLACES with `onlyAddZero` adds zeros, but doesn't shorten longer values", () => {
  expect(SET_DECIMAL_PLACES(1.234, 2, '1', { onlyAddZero: true })).toBe(1.234)
  expect(SET_DECIMAL_PLACES(1.2, 2, '1', { onlyAddZero: true })).toBe('1.20')
})

test('SET_DECIMAL_PLACES refuses a text with two points', () => {
  expect(() => SET_DECIMAL_PLACES('1.2.3', 2)).toThrow('number error')
})
