import { afterEach, expect, test, vi } from 'vitest'
import { call } from '@/api'
import type { PurchaseKind } from './kind'
import { purchaseReturn } from './kinds/purchaseReturn'
import { purchaseStockIn } from './kinds/purchaseStockIn'
import { purchaseStockOut } from './kinds/purchaseStockOut'
import { purchaseBill } from './purchaseBill'

afterEach(() => vi.restoreAllMocks())

/** Two products of six SKUs each: more than a page of lines holds. */
const product = { productId: 1, productCode: 'P', productName: 'P', skuDtl: Array(6).fill({ id: 1, skuId: 1, qty: 1 }) }

test.each<[string, PurchaseKind, number]>([
  ['pages, however full', purchaseStockOut, 10],
  ['products', purchaseStockIn, 2],
])('further lines are asked for behind so many %s', async (_what, kind, place) => {
  const post = vi.spyOn(call, 'post').mockResolvedValue({ items: [{ productDtl: [product, product] }], totalCount: 40 })
  const bill = { lines: [] } as never
  const { fetchLines } = purchaseBill(kind, { bill: () => bill, searched: () => '' } as never)
  await fetchLines!(7, 0)
  await fetchLines!(7, 12)
  expect(post.mock.calls.map(([, , body]) => (body as { skipCount: number }).skipCount)).toEqual([0, place])
})

test('a new bill that nobody has confirmed is looked for as the list of its kind finds it', async () => {
  const post = vi.spyOn(call, 'post').mockResolvedValue({ pagedResultDtoList: { items: [] } })
  const since = new Date()
  for (const kind of [purchaseReturn, purchaseStockIn])
    await purchaseBill(kind, {} as never).recent!({ purchaseOuId: 3, supplierId: 601 } as never, since)
  expect(post.mock.calls.map(([, , asked]) => asked)).toMatchObject([
    { purchaseOuId: [3], supplierId: [601], billTimeStart: since, returnTypeId: -1 },
    { purchaseOuId: [3], supplierId: [601], createdTimeStart: since },
  ])
})
