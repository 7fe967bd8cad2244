import { expect, test, vi } from 'vitest'
import { untranslated as t } from '@/api'
import { useSeenBill } from './seenBill'

test('hundreds of lines that were read are checked in two requests, even if a reload left only a few', async () => {
  const lines = Array.from({ length: 500 }, (_, at) => ({ skuId: at + 1, qty: 1 }))
  const sums = { totalCount: 500, totalQty: 500 }
  const fetchLines = vi.fn(async (_id: number, skip: number, take = 50) => ({
    items: lines.slice(skip, skip + take),
    ...sums,
  }))
  const bill = { kind: { qtyKey: 'qty', fetchHeader: async () => ({}), fetchLines }, t, header: {}, lines, ...sums }
  const seen = useSeenBill(bill as never)
  seen.show()
  bill.lines = lines.slice(0, 50)
  expect([await seen.accepts('送审'), fetchLines.mock.calls.length]).toEqual([true, 2])
})

test("a long bill that was read to its end and loaded anew only lacks a colleague's deleted line, not the lines still to load", () => {
  const lines = Array.from({ length: 70 }, (_, at) => ({ skuId: at + 1, productName: `商品${at + 1}`, qty: 1 }))
  const bill = { kind: { qtyKey: 'qty' }, t, header: {}, lines, totalCount: 70, totalQty: 70 }
  const seen = useSeenBill(bill as never)
  seen.show()
  const linesLeft = lines.filter(({ skuId }) => skuId !== 10)
  Object.assign(bill, { lines: linesLeft.slice(0, 50), totalCount: 69, totalQty: 69 })
  expect(seen.news().map(({ label }) => label)).toEqual(['总数量', '商品10'])
})
