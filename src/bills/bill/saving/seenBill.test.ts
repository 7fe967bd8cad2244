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
