import { expect, test } from 'vitest'
import { buildSKU, lostSkus, sharedBarcode, type GoodsOfSkus, type Sku, type Spec, type SpecValue } from './skus'

const goods: GoodsOfSkus = {
  productCode: 'P1',
  productName: 'Tee',
  groupId: 1,
  unitId: 2,
  retailPrice: '399',
  purchasePrice: 100,
  costPrice: 0,
  vipPrice: 380,
  wholePrice: 200,
  discount: 1,
}
const value = (specId: number, specValueId: number, specValueCode: string, specValueName: string): SpecValue => ({
  specId,
  specValueId,
  specValueCode,
  specValueName,
})
const [red, blue, small, medium] = [
  value(1, 11, 'R', 'Red'),
  value(1, 12, 'B', 'Blue'),
  value(2, 21, 'S', 'S'),
  value(2, 22, 'M', 'M'),
]
const spec = (specId: number, ...values: SpecValue[]): Spec => ({
  specId,
  specName: '',
  basSpecgroupId: 0,
  productSpecValue_GrandTable: values,
})
const codes = (skus: Sku[]) => skus.map(({ skuCode }) => skuCode)

test.each([
  [
    'each colour in each size',
    [spec(1, red, blue), spec(2, small, medium)],
    ['P1RS', 'P1RM', 'P1BS', 'P1BM'],
    ['P1R', 'P1R', 'P1B', 'P1B'],
  ],
  ['a specification without values between two', [spec(1, red), spec(3), spec(2, small)], ['P1RS'], ['P1R']],
  ['the first that has values gives the SKC', [spec(3), spec(2, small, medium)], ['P1S', 'P1M'], ['P1S', 'P1M']],
  ['no value at all', [spec(1)], ['P1'], ['P1']],
])('SKUs get the right codes: %s', (_what, specs, skuCodes, skcCodes) => {
  const skus = buildSKU(goods, specs)
  expect(codes(skus)).toEqual(skuCodes)
  expect(skus.map(({ skcCode }) => skcCode)).toEqual(skcCodes)
})

test('saved SKUs and typed input keep their colour and size, and new SKUs get the goods’ price', () => {
  const specs = [spec(1, red, blue), spec(2, small)]
  const saved = buildSKU(goods, [spec(1, red), spec(2, small, medium)]).map((sku, index) => ({
    ...sku,
    id: 71 + index,
    barcode: `69${index}`,
    retailPrice: 359,
  }))
  // A service may return the values in another order.
  saved[0].skuSpecValue_GrandTable.reverse()
  const typed = { '12,21': { barcode: '690', retailPrice: '' } }

  const now = buildSKU({ ...goods, productCode: 'P2', retailPrice: 429 }, specs, saved, typed)
  expect(now).toMatchObject([
    { id: 71, skuCode: 'P2RS', skcCode: 'P1R', barcode: '690', retailPrice: 359 },
    { id: 0, skuCode: 'P2BS', skcCode: 'P2B', barcode: '690', retailPrice: 429 },
  ])
  expect(lostSkus(saved, now).map(({ id }) => id)).toEqual([72])
  expect(lostSkus(saved, buildSKU(goods, [...specs, spec(4, value(4, 41, 'X', 'X'))], saved))).toHaveLength(2)
  expect(sharedBarcode(now)).toBe('690')
  expect(sharedBarcode(saved)).toBeUndefined()
})
