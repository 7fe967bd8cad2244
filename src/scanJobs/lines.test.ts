import { expect, test } from 'vitest'
import { kinds } from './kinds'
import { doubtsOf, groupsOf, lineOf, piecesOf } from './lines'

test.each([
  ['both fields', { colorName: '白', size: 'M', spec: '白,M' }, ['白', 'M', '白/M']],
  ['one text for both', { spec: '白,M' }, ['白', 'M', '白/M']],
  ['one text with a third part', { spec: '黑,75,A' }, ['黑', '75/A', '黑/75/A']],
  ['the goods’ own text with a third part', { productSpec: '黑,75,B' }, ['黑', '75/B', '黑/75/B']],
  ['a colour alone', { spec: '白', size: 'M' }, ['白', '', '白']],
  ['the goods’ own text, which says no size', { productSpec: '白', size: 'M' }, ['白', 'M', '白']],
  ['a size alone', { size: 'M' }, ['', 'M', 'M']],
  ['nothing', {}, ['', '', '-']],
])('a line gets its colour and size from %s', (_case, item, expected) => {
  const { colorName, size, productSpec } = lineOf(item, kinds.otherInbound)
  expect([colorName, size, productSpec]).toEqual(expected)
})

test("a line's quantity comes from the first field with a usable number", () => {
  expect(lineOf({ qty: 0, outQty: 'x', invQty: '4' }, kinds.otherInbound).qty).toBe(4)
  expect(lineOf({ qty: 0, invQty: 4 }, kinds.salesReturnIn).qty).toBe(0)
})

test('quantities with decimals are counted exactly', () => {
  const [line, other] = [1.1, 2.2].map((qty, skuId) => lineOf({ skuId, qty }, kinds.otherInbound))
  expect(piecesOf([line, other])).toBe(3.3)
  const parts = new Map([[line.key, [{ batchNo: '', count: 1, codes: [] }]]])
  // 1.1 - 0.1 must not be less than the piece that was sent.
  expect(doubtsOf([line], [{ ...line, qty: 0.1 }], parts)).toHaveLength(1)
})

test('lines are grouped by product and colour, and each size is listed once', () => {
  const lines = [
    ['白', 'M'],
    ['黑', ''],
    ['白', 'M'],
    ['白', 'L'],
  ].map(([colorName, size], skuId) => lineOf({ skuId, productCode: 'P', colorName, size, qty: 2 }, kinds.otherInbound))
  const groups = groupsOf(
    lines,
    () => 1,
    ({ qty }) => qty,
  )
  expect(
    groups.map(({ key, counted, sizes }) => [key, counted, sizes.map(({ size, wanted }) => size + wanted)]),
  ).toEqual([
    ['P_白', 3, ['M4', 'L2']],
    ['P_黑', 1, ['-2']],
  ])
})
