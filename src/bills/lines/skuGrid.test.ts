import { expect, test } from 'vitest'
import type { SpecLine } from '../questions/keys'
import { changesOf, gather, makeGrid, netChange, specsOf, type GoodsSku, type GridCell } from './skuGrid'

const sku = (skuId: number, more: Partial<GoodsSku> = {}): GoodsSku => ({
  skuId,
  skuCode: `S${skuId}`,
  barcode: `69${skuId}`,
  productId: 9,
  productCode: 'T1',
  productName: '上衣',
  retailPrice: 10,
  qty: 0,
  ...more,
})
const line = (id: number, skuId: number, qty: number) =>
  ({ ...sku(skuId), id, qty, discount: 0.8, remark: '加急' }) as SpecLine
const cell = (skuId: number, qty: number, held = 0, id = 0): GridCell => ({
  sku: sku(skuId, { colorName: '白', sizeName: 'M' }),
  qty,
  held,
  line: id ? line(id, skuId, held) : undefined,
})

test('typed quantities become new, changed or deleted lines, and unchanged ones are left out', () => {
  const changes = changesOf([cell(1, 3), cell(2, 0), cell(3, 2, 5, 71), cell(4, 0, 4, 72), cell(5, 6, 6, 73)])
  expect(changes).toMatchObject({
    add: [{ id: 0, skuId: 1, qty: 3, discount: 1, spec1: '白', spec2: 'M' }],
    modify: [{ id: 71, skuId: 3, qty: 2, originQty: 5, discount: 0.8, remark: '加急' }],
    delete: [{ id: 72, skuId: 4, originQty: 4 }],
  })
  expect([changes.add, changes.modify, changes.delete].map((rows) => rows.length)).toEqual([1, 1, 1])
  expect(netChange(gather([changes, changesOf([cell(8, 1)])]))).toBe(3 - 3 - 4 + 1)
})

test.each<[Partial<GoodsSku>, string, string]>([
  [{ spec1: '白', spec2: 'M', colorName: 'x' }, '白', 'M'],
  [{ spec1: '黑', spec2: '75', spec3: 'B' }, '黑 B', '75'],
  [{ colorName: '白 + 深蓝', sizeName: '均码' }, '白 + 深蓝', '均码'],
  [{ specName: '白 / M' }, '白', 'M'],
  [{ specValueName: '500 ml' }, '500 ml', ''],
  [{}, '', ''],
])('%o is the colour "%s" in size "%s"', (fields, colour, size) =>
  expect(specsOf(sku(1, fields))).toEqual({ colour, size }),
)

test('the grid leaves a gap for a missing size, and shows both SKUs that have the same name', () => {
  const cells = [
    ['白', 'M'],
    ['白', 'L'],
    ['黑', 'L'],
    ['黑', 'L'],
  ].map(([spec1, spec2], index) => ({ ...cell(index + 1, 0), sku: sku(index + 1, { spec1, spec2 }) }))
  const { sizes, rows } = makeGrid(cells)
  expect(sizes).toEqual(['M', 'L'])
  expect(rows.map((row) => [row.colour, ...row.cells.map((found) => found?.sku.skuId)])).toEqual([
    ['白', 1, 2],
    ['黑', undefined, 3],
    ['黑', undefined, 4],
  ])
})
