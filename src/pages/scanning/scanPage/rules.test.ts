import { expect, test } from 'vitest'
import { isCutOff, mayBeUnique, readCode, readRules } from '@/scan'
import { withBatches } from './batches'
import { checkGoods, unitOf } from './checks'
import { lineOf, rowOf, type Line, type Sku } from './lines'
import type { ScanRequest } from './request'

const batchConfig = { billType: 1, billId: 0, stockId: 20, ouId: 3 } as const
const unique = { Sys0025: '1', Sys0026: '1', Sys0027: '20', Sys0028: '6' }
const batches = { Sys_batchmanagement: '1', Sys0036: '15', Sys0035: '6' }
const code = 'ABCDEFGHIJKLMNOPQRSTUVWX'

test.each([
  ['a serial behind the barcode', unique, { hasUnique: true }, code, [code.slice(0, 18), code, '']],
  [
    'listed pieces are barcodes when no list has them',
    { ...unique, Sys0082: '0' },
    { hasUnique: true },
    code,
    [code, '', ''],
  ],
  ['a bill without unique codes', unique, { hasUnique: false }, code, [code, '', '']],
  [
    'a batch behind the barcode',
    batches,
    { hasUnique: false, batchConfig },
    code.slice(0, 16),
    ['ABCDEFGHIJ', '', 'KLMNOP'],
  ],
  ['a bill without batches', batches, { hasUnique: false }, code.slice(0, 16), [code.slice(0, 16), '', '']],
  [
    'lengths that nobody has set',
    { Sys0025: '1', Sys_batchmanagement: '1' },
    { hasUnique: true, batchConfig },
    '69',
    ['69', '', ''],
  ],
])('codes are read by their length: %s', (_case, parameters, request, scanned, expected) => {
  const { barcode, productUniqueCode, batchNo } = readCode(scanned, readRules(parameters), request)
  expect([barcode, productUniqueCode, batchNo]).toEqual(expected)
})

test.each([
  ['20', code.slice(0, 8), false],
  ['20', code, true],
  ['0', code.slice(0, 8), true],
])('when unique codes have %s characters, %s may be one: %s', (Sys0027, scanned, expected) => {
  expect(mayBeUnique(scanned, readRules({ ...unique, Sys0027, Sys0082: '0' }), true)).toBe(expected)
})

test('digits that are only part of a code are told apart from unknown codes', () => {
  const rules = readRules(unique)
  const cutOff = [
    '6901234',
    '690123450001',
    '6901234500017',
    '690123450001769012',
    'QH1006',
    code.replace(/./g, '1'),
  ].map((text) => isCutOff(text, rules))
  expect(cutOff).toEqual([true, false, false, true, false, false])
  // Without lengths of its own a chain may have labels of ten digits.
  expect(isCutOff('6901234567', readRules({}))).toBe(false)
})

const sku = {
  skuId: 1,
  skuCode: 'S1',
  barcode: '6901',
  productId: 5,
  brandId: 2,
  categoryId: 3,
  ouIds: [3],
  uniqueMgt: true,
} as Sku
const local = { isLocalDatabase: true, outOuId: 3 }

test.each([
  ['other products', { ids: [6], notInIdsMessage: '商品不在买断方案内!' }, {}, '商品不在买断方案内!'],
  ['combined goods', { isCombinedProduct: true }, { isCombine: true }, '组合商品'],
  ['services', { isServiceProduct: true }, { serviceProductEnabled: true }, '服务类商品'],
  ['another brand', { brandCheckId: 9 }, {}, '商品品牌不匹配'],
  ['another organisation', { ...local, outOuId: 4 }, {}, '不属于当前业务组织'],
  ['another brand than the order', { ...local, brandId: 9 }, {}, '商品品牌不匹配'],
  ['another category', { ...local, categoryId: 9 }, {}, '商品类目不匹配'],
  ['a coded piece by its barcode', { hasUnique: true, uniqueByMode: true }, {}, '只能扫描唯一码'],
  ['nothing else', { ...local, brandCheckId: 0, brandId: 2, ids: [5] }, { isCombine: true }, ''],
])('a bill refuses %s', (_case, request, goods, message) => {
  const full = { ids: [], notInIdsMessage: '', hasUnique: false, ...request } as unknown as ScanRequest
  const check = () => checkGoods(unitOf('6901', { ...sku, ...goods }, full), full, { uniqueMode: 'whole' })
  if (message) expect(check).toThrow(message)
  else expect(check).not.toThrow()
})

test('a bill that follows the code mode requires unique codes only in the mode "whole"', () => {
  const request = { ids: [], hasUnique: true, uniqueByMode: true } as unknown as ScanRequest
  const unit = unitOf('6901', sku, request)
  expect(() => checkGoods(unit, request, { uniqueMode: 'partly' })).not.toThrow()
  expect(() => checkGoods(unit, { ...request, uniqueByMode: false }, { uniqueMode: 'partly' })).toThrow()
  expect(unitOf('u1', { ...sku, productUniqueCode: 'U1' }, request)).toMatchObject({ isUnique: true, code: 'U1' })
})

test('the chosen batches of a SKU replace the batches that it had before', () => {
  const line = (batchNo: string, qty: number, skuId = 1) => lineOf({ ...sku, skuId, batchNo, qty }, 'qty')
  const batch = (batchNo: string, nowQty: number) => ({
    billId: 0,
    skuId: 1,
    batchNo,
    productionDate: '',
    expirationDate: '',
    nowQty,
    retailPrice: 0.1,
  })
  const before = [line('A', 1), line('', 5, 2), line('C', 9)]
  const after = withBatches(
    before,
    { data: [batch('A', 3), batch('B', 2), batch('D', 1), batch('E', 0)], modifyItem: { ...sku, id: 0 } },
    { qtyKey: 'qty' } as ScanRequest,
    false,
  )
  expect(after.map((each) => [each.skuId, each.batchNo, each.qty, each.retailAmount])).toEqual([
    [1, 'D', 1, 0.1],
    [1, 'B', 2, 0.2],
    [1, 'A', 3, 0.3],
    [2, '', 5, undefined],
    [1, 'E', 0, 0],
  ])
  expect(after[2].key).toBe(before[0].key)
})

test('a deselected batch is removed if it was added, and drops to 0 if the order lists it', () => {
  const listed = lineOf({ ...sku, batchNo: 'A', qty: 2, DID: 5, id: 77, dtlQty: 2 }, 'qty')
  const choose = (lines: Line[], ...batches: string[]) => {
    const data = batches.map((batchNo) => ({
      billId: 0,
      skuId: 1,
      batchNo,
      productionDate: '',
      expirationDate: '',
      nowQty: 3,
    }))
    return withBatches(lines, { data, modifyItem: rowOf(listed, 'qty') }, { qtyKey: 'qty' } as ScanRequest, false)
  }
  const both = choose([listed], 'A', 'B')
  expect(both.map(({ batchNo, qty, id, dtlQty }) => [batchNo, qty, id, dtlQty])).toEqual([
    ['B', 3, undefined, undefined],
    ['A', 3, 77, 2],
  ])
  expect(
    [choose(both, 'A'), choose(both, 'B')].map((lines) => lines.map(({ batchNo, qty }) => [batchNo, qty])),
  ).toEqual([
    [['A', 3]],
    [
      ['B', 3],
      ['A', 0],
    ],
  ])
})
