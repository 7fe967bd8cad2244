import { expect, test } from 'vitest'
import { returnBody, type Line } from './returns'

const line = (skuId: number, qty: number, storageLocationId: number, retailPrice?: number) =>
  ({ skuId, productId: 9, qty, storageLocationId, retailPrice }) as Line

test('one line for each SKU, to the decimal, and one for each place', () => {
  const body = returnBody({
    ouId: 71,
    ouStockId: 7100,
    returnStockId: 20,
    lines: [line(1, 0.1, 5, 19.9), line(1, 0.2, 6, 19.9), line(2, 3, 5)],
  })
  expect(body.inoutDtlCreatList).toEqual([
    { skuId: 1, productId: 9, retailPrice: 19.9, outQty: 0.3, inQty: 0.3, outAmount: 5.97, inAmount: 5.97 },
    { skuId: 2, productId: 9, retailPrice: undefined, outQty: 3, inQty: 3, outAmount: undefined, inAmount: undefined },
  ])
  expect(body.locationDtlList).toEqual([
    { locationId: 5, skuId: 1, inQty: 0.1 },
    { locationId: 6, skuId: 1, inQty: 0.2 },
    { locationId: 5, skuId: 2, inQty: 3 },
  ])
})
