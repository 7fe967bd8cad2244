import { expect, test } from 'vitest'
import { FMONEYNoDecimal, keepTwoDecimalFull, NUM_FORMATTER, numberToCurrencyNo, thousandFilter } from './numberFormat'

test.each([
  // value, NUM_FORMATTER, FMONEYNoDecimal, numberToCurrencyNo
  [100000000, '100,000,000', '100,000,000', '100,000,000'],
  [-1234567.1234, '-1,234,567.1234', '-1,234,567.1234', '-1,234,567.1234'],
  ['123.50', '123.50', '123.50', '123.50'],
  [-0.5, '-0.5', '-0.5', '-0.5'],
  [0, 0, 0, '0'],
  [12.3 + 7.1 + 0.4, '19.8', '19.8', '19.8'],
  [0.3 - 0.1 - 0.2, '0', '0', '0'],
  ['1019.99999999999', '1,019.99999999999', '1,019.99999999999', '1,019.99999999999'],
  ['', '', '', '-'],
  [null, null, null, '-'],
  ['NO1234', 'NO1,234', 'NO1234', '-'],
])('each formatter writes %s with thousands separators in its own way', (value, formatter, money, currency) => {
  expect([NUM_FORMATTER(value), FMONEYNoDecimal(value), numberToCurrencyNo(value)]).toEqual([
    formatter,
    money,
    currency,
  ])
})

test('in tables of data only quantities and amounts get separators', () => {
  const fields = [undefined, 'saleQty', 'discontAmount', 'remark', 'discountRate']
  expect(fields.map((field) => thousandFilter(1234567.5, field))).toEqual([
    '1,234,567.5',
    '1,234,567.5',
    '1,234,567.5',
    1234567.5,
    1234567.5,
  ])
})

test.each([
  [123456, 0, 2, '12.34'],
  [123456, 1, 2, '12.34万'],
  [11500, 0, 2, '1.15'],
  [120000, 1, 0, '12万'],
  [10000, 1, 2, '1.00'],
  [5000, 0, 2, '0.50'],
  [-20000, 0, 2, '-2.00'],
  ['123456', 0, 2, 0],
])('%s is written in ten thousands (unit %s, %s decimals)', (value, unit, decimals, result) => {
  expect(keepTwoDecimalFull(value, unit, decimals)).toBe(result)
})
