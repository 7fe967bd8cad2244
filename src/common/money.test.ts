import { expect, test } from 'vitest'
import { AMONTDECIMAL, FMONEY, KEEPDECIMALDIGITS, keepDigits, moneyText, priceText, tenthsText } from './money'

test.each([
  // value, decimals, method, result
  [2.675, 2, 0, '2.67'],
  [0.1 + 0.2, 2, 0, '0.30'],
  [0.125, 2, 0, '0.13'],
  ['', 2, 0, '0.00'],
  ['1,234.5', 2, 0, 'NaN'],
  [4.351, 2, 1, 4.36],
  [4.35, 2, 1, 4.35],
  [297366.34, 2, 1, 297366.34],
  [-1.234, 2, 1, -1.23],
  [1.2, 0, 1, 2],
  [0.0000005, 2, 1, 0.0000005],
  [0.00000000001, 2, 1, 0],
  ['1,234.5', 2, 1, 0],
  [12.789, 2, 2, 12.78],
  [-12.789, 2, 2, -12.78],
  [12.789, 0, 2, 12],
  [-0.001, 2, 2, 0],
  [1, 2, 3, undefined],
])('AMONTDECIMAL rounds %s to %s decimals by method %s', (value, decimals, method, result) => {
  expect(AMONTDECIMAL(value, decimals, method)).toBe(result)
})

test.each([
  ['1,234.5', undefined, '1,234.50'],
  [-1234567.5, 1, '-1,234,567.5'],
  [-1234, 0, '-1,234'],
  [5, 30, '5.00'],
  ['没有', 2, 'NaN'],
])('FMONEY writes %s with %s decimals', (value, decimals, result) => expect(FMONEY(value, decimals)).toBe(result))

test.each([
  [25974.91, undefined, undefined, '¥25,974.91'],
  ['1,598.8', undefined, undefined, '¥1,598.80'],
  [0, undefined, undefined, '¥0.00'],
  [-12, '$', undefined, '-$12.00'],
  [-0.001, '￥', undefined, '¥0.00'],
  [1234.5678, '', 3, '1,234.568'],
  ['***', undefined, undefined, '***'],
  ['', undefined, undefined, '-'],
  [undefined, undefined, undefined, '-'],
  [null, undefined, undefined, '-'],
  [NaN, undefined, undefined, '-'],
])('moneyText writes the amount %s for the user', (value, sign, decimals, text) =>
  expect(moneyText(value, sign, decimals)).toBe(text),
)

test.each([
  [0.85, '8.5'],
  [0.9, '9'],
  [1, '10'],
  [8.5, '8.5'],
])('a discount of %s is said as %s', (part, text) => expect(tenthsText(part)).toBe(text))

test('KEEPDECIMALDIGITS keeps no decimals unless a valid number of them is given', () => {
  expect([1, undefined, 30].map((decimals) => KEEPDECIMALDIGITS(12.345, decimals))).toEqual(['12.3', '12', '12'])
})

test('a unit price keeps more decimals when its quantity is larger', () => {
  expect([keepDigits(10 / 3, 3), keepDigits(10 / 3, 120), keepDigits(2.5, 120)]).toEqual([3, 5, 1])
  expect(keepDigits(1.5e-7, 1234567)).toBe(8)
})

test.each([
  [0.035, '0.035'],
  ['1299', '1,299.00'],
  [49.2253521, '49.225352'],
  [undefined, '0.00'],
])('the price %s reads %s', (price, text) => expect(priceText(price)).toBe(text))
