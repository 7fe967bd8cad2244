import { expect, test } from 'vitest'
import { chartOption, fitted, hasValues } from './chartOption'

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- an option record has no useful type
const read = (option: unknown) => option as any

test('the second series labels its items with name and percentage, also by default', () => {
  const option = { series: [{}, { label: { show: true }, data: [{ name: '发货', value: 3, value1: 62.5 }] }] }
  for (const forms of [{}, { isF: true }]) {
    const { label } = read(chartOption(option, forms)).series[1]
    expect([label.show, label.formatter({ name: '发货' })]).toEqual([true, '{time|62.5%}\n{name|发货}'])
  }
})

test("the first five items of a chart are violet, and the page's own data isn't changed", () => {
  const data = [1, { value: 2, itemStyle: { opacity: 0.5 } }, 3, 4, 5, 6, 7]
  const formed = read(chartOption({ series: { data } }, { isC: true })).series[0].data
  expect(formed.slice(0, 2)).toEqual([
    { value: 1, itemStyle: { color: '#D2CCFD' } },
    { value: 2, itemStyle: { opacity: 0.5, color: '#C3BAFB' } },
  ])
  expect(formed.slice(4)).toEqual([{ value: 5, itemStyle: { color: '#6852F6' } }, 6, 7])
  expect(data[0]).toBe(1)
})

test.each([
  [250, '0.25k'],
  [1500, '1.5k'],
  [0, '0k'],
])('the axis of a chart shows %i as %s', (value, text) => {
  const { xAxis } = read(chartOption({ xAxis: { type: 'value' } }, { isM: true }))
  expect(xAxis[0].axisLabel.formatter(value)).toBe(text)
})

test.each([
  [326, 6],
  [500, 9],
  [690, undefined],
])('a chart that is %i px wide has %j of its ten items in view', (width, inView) => {
  const option = { xAxis: { data: Array(10) }, dataZoom: [{ endValue: 5 }] }
  expect(read(fitted(option, width)).dataZoom?.[0].endValue).toBe(inView && inView - 1)
})

test.each([
  [326, '12'],
  [500, '12月'],
])('a chart that is %i px wide calls the last of twelve months %s', (width, text) => {
  const data = Array.from({ length: 12 }, (_, index) => `${index + 1}月`)
  const { formatter = String } = read(fitted({ xAxis: { data } }, width)).xAxis.axisLabel ?? {}
  expect(String(formatter('12月', 11))).toBe(text)
})

test.each([
  ['a day without sales', { type: 'bar', data: [0] }, true],
  ['a day that nobody knows', { type: 'bar', data: [null] }, false],
  ['a ring of which nothing is sold', { type: 'pie', data: [{ name: 'a', value: 0 }] }, false],
  ['no days', { type: 'line', data: [] }, false],
])('a chart knows whether there is something to draw (%s)', (_case, series, isThere) =>
  expect(hasValues({ series: [series] })).toBe(isThere),
)
