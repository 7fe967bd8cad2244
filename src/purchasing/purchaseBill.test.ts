import { afterEach, expect, test, vi } from 'vitest'
import { call } from '@/api'
import { GET_DAY } from '@/common'
import type { PurchaseKind } from './kind'
import { purchaseReturn } from './kinds/purchaseReturn'
import { purchaseStockIn } from './kinds/purchaseStockIn'
import { purchaseStockOut } from './kinds/purchaseStockOut'
import { purchaseFilter } from './listFilters'
import { purchaseBill } from './purchaseBill'

afterEach(() => vi.restoreAllMocks())

/** Two products of six SKUs each: more than a page of lines holds. */
const product = { productId: 1, productCode: 'P', productName: 'P', skuDtl: Array(6).fill({ id: 1, skuId: 1, qty: 1 }) }

test.each<[string, PurchaseKind, number]>([
  ['pages, however full', purchaseStockOut, 10],
  ['products', purchaseStockIn, 2],
])('the request for more lines of a bill skips those already loaded, counted in %s', async (_what, kind, place) => {
  const post = vi.spyOn(call, 'post').mockResolvedValue({ items: [{ productDtl: [product, product] }], totalCount: 40 })
  const bill = { lines: [] } as never
  const { fetchLines } = purchaseBill(kind, { bill: () => bill, searched: () => '' } as never)
  await fetchLines!(7, 0)
  await fetchLines!(7, 12)
  expect(post.mock.calls.map(([, , body]) => (body as { skipCount: number }).skipCount)).toEqual([0, place])
})

test.each([
  ['purchaseOrder', 'ou', true],
  ['purchaseDelivery', 'ou', false],
  ['purchaseOrderInquiry', 'inquiredOu', false],
] as const)('in the list of %s, another %s clears the supplier filter: %s', (list, filter, clears) => {
  const change = purchaseFilter(filter, list).take([{ id: 31 }], { scope: {} } as never, {} as never)
  expect('supplierId' in change).toBe(clears)
})

test('a new bill whose creation got no answer is searched for with the filters of its list', async () => {
  const post = vi.spyOn(call, 'post').mockResolvedValue({ pagedResultDtoList: { items: [] } })
  const since = GET_DAY(0, 'begin')
  // Its page was opened the evening before.
  const header = { purchaseOuId: 3, supplierId: 601, billDate: GET_DAY(-1, 'end') }
  for (const kind of [purchaseReturn, purchaseStockIn])
    await purchaseBill(kind, {} as never).recent!(header as never, since)
  expect(post.mock.calls.map(([, , asked]) => asked)).toMatchObject([
    { purchaseOuId: [3], supplierId: [601], billTimeStart: GET_DAY(-1, 'begin'), returnTypeId: -1 },
    { purchaseOuId: [3], supplierId: [601], createdTimeStart: since },
  ])
})

test.each([
  ['sizes', 12, 2],
  ['goods', 10, 10],
])(
  'more lines of a return-out follow only a full page, whether the service counts %s',
  async (_what, totalCount, goods) => {
    const page = Array(goods).fill({ ...product, skuDtl: product.skuDtl.slice(0, 12 / goods) })
    vi.spyOn(call, 'post').mockResolvedValue({ items: [{ productDtl: page }], totalCount })
    const { fetchLines } = purchaseBill(purchaseStockOut, { bill: () => ({ lines: [] }), searched: () => '' } as never)
    const { items, totalCount: known } = await fetchLines!(7, 0)
    expect(known > items.length).toBe(goods === 10)
  },
)
