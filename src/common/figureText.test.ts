import { expect, test } from 'vitest'
import { figureText, isFall, type FigureForm } from './figureText'

test.each<[unknown, FigureForm, string]>([
  [1234567.5, 'money', '1,234,567.50'],
  [0, 'money', '0.00'],
  ['12.345', 'money', '12.35'],
  [1234567.5, 'number', '1,234,567.5'],
  [0, 'number', '0'],
  [0.1234, 'rate', '12.34%'],
  [0, 'rate', '0.00%'],
  [85.5, 'percent', '85.5%'],
  [85.456, 'percent2', '85.46%'],
  [null, 'rate', '-'],
  [undefined, 'money', '-'],
  ['', 'number', '-'],
])('the figure %s in the form %s is written as %s', (value, form, text) => {
  expect(figureText(value as number, form)).toBe(text)
})

test("a negative rate is a fall, but a negative amount isn't, because it may be a return", () => {
  expect([isFall(-0.1, 'rate'), isFall('-3', 'percent'), isFall(null, 'percent2'), isFall(-3, 'money')]).toEqual([
    true,
    true,
    false,
    false,
  ])
})
