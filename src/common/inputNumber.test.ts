import { expect, test } from 'vitest'
import { INPUT_NUMBER, systemFormatNumber, typedNumber } from './inputNumber'

test.each([
  ['-12a', { min: 0 }, '12'],
  ['00', { min: 0 }, 0],
  ['1234567', { min: 0, max: 999_999 }, 999_999],
  ['100.5', { max: 100, decimalLen: 2 }, 100],
  ['1.2.34', { decimalLen: 2 }, '1.23'],
  ['--5', { decimalLen: 2 }, '-5'],
  ['-', { saveDecimal: 2 }, '-'],
  ['12.', { decimalLen: 2 }, '12.'],
  ['.5', { decimalLen: 2 }, '5'],
  ['1234567.891', { integerLen: 6, decimalLen: 2 }, '123456.89'],
  ['2.5', { decimalLen: 2, saveDecimal: 2 }, '2.50'],
  ['120。5', { decimalLen: 2 }, '120.5'],
  ['－３６８０．５', { decimalLen: 2 }, '-3680.5'],
  ['0', { forbidden: ['0'] }, ''],
  ['abc', { min: 1 }, ''],
  [undefined, {}, ''],
])('the text %s in a number field with %o becomes %s', (typed, options, result) => {
  const line = { qty: typed as unknown, name: 'kept' }
  INPUT_NUMBER(line, 'qty', options)
  expect(line).toEqual({ qty: result, name: 'kept' })
})

test.each([
  ['3.5', {}, '3', '3.'],
  ['3。5', { min: 0 }, '3', '3.'],
  ['3.5', { decimalLen: 2 }, '3.5', '3.5'],
  ['.75', { min: 0, decimalLen: 2 }, '0.75', '0.75'],
])('the keys %s in a field with %o give %s, and show %s', (keys, options, result, shown) => {
  const input = { value: '' }
  let given
  for (const key of keys) {
    input.value += key
    given = typedNumber(input, options)
  }
  expect([given, input.value]).toEqual([result, shown])
})

test.each([
  ['-', {}, '-'],
  ['-', { min: 0 }, ''],
  ['12.345', { decimalLength: 2 }, '12.34'],
  ['1.2.3', { decimalLength: 2 }, '1.23'],
  ['249.50', { decimalLength: 0 }, '249'],
  ['12.', { decimalLength: 2 }, '12.'],
  ['１20。5', { decimalLength: 2 }, '120.5'],
  ['-12.5', { decimalLength: 2, integerLength: 2 }, '-12.5'],
  ['5', { max: 1 }, 1],
  ['-12', { min: 0 }, '12'],
  ['-5', { min: 0 }, 0],
  [0.0000001, { decimalLength: 2 }, '0.00'],
  ['', { min: 1 }, ''],
])('a number field of the till turns %s with %o into %s', (typed, options, result) => {
  expect(systemFormatNumber(typed, options)).toBe(result)
})
