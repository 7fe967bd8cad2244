import { expect, test } from 'vitest'
import type { BillLine } from '../../lines/line'
import { findOnBill, piecesBefore } from './onBill'

const line = (skuId: number, codes: string[] = []) =>
  ({
    id: skuId,
    skuId,
    outQty: 3,
    outIqueBasicDto: codes.map((productUniqueCode, id) => ({ id, productUniqueCode })),
  }) as BillLine

test.each([
  ['are there', ['U1', 'U2', 'U3'], 'saved'],
  ['aren’t', [], 'unclear'],
])(
  'codes sent for pieces that a long bill already had are looked up on their line (%s)',
  async (_case, codes, found) => {
    const fetchLines = async () => ({ items: [line(130, codes)], totalCount: 2, totalQty: 6 })
    const bill = { id: 57, searched: '', kind: { qtyKey: 'outQty', fetchLines } }
    const sent = { ...line(130), originQty: 3, uniqueCodes: ['U1', 'U2', 'U3'] }
    const note = { changes: { upd: [sent], areScans: true }, had: { 130: 3 } }
    const look = await findOnBill(bill as never, note, { items: [line(1)], totalCount: 2 })
    expect(look.found).toBe(found)
  },
)

test.each([
  ['their two pieces have come, on lines of their own at its end', 2, 'unclear'],
  ['nothing has come', 0, 'missing'],
])('pieces of goods with several lines are counted on all lines of a long bill (%s)', async (_case, more, found) => {
  const lines = (skuIds: number[]) => skuIds.map((skuId, id) => ({ id: id + 1, skuId, outQty: 1 }) as BillLine)
  const before = [7, 7, ...Array.from({ length: 118 }, (_, index) => index + 10), 7]
  let there = lines(before)
  // A service may return fewer lines than requested, and know only whether there are more.
  const fetchLines = async (_id: number, skip: number) => {
    const items = there.slice(skip, skip + 50)
    return { items, totalCount: skip + items.length + (there.length > skip + 50 ? 1 : 0), totalQty: there.length }
  }
  const first = await fetchLines(57, 0)
  const shown = { lines: first.items.map((line) => ({ ...line, originQty: 1 })), totalCount: first.totalCount }
  const bill = { id: 57, searched: '', kind: { qtyKey: 'outQty', fetchLines }, ...shown } as never
  const changes = { add: lines([7, 7]), areScans: true }
  const had = await piecesBefore(bill, changes)
  there = lines([...before, ...Array(more).fill(7)])
  const look = await findOnBill(bill, { changes, had }, await fetchLines(57, 0))
  expect(look).toMatchObject({ found, growth: [{ skuId: 7, qtyBefore: 3, qtyNow: 3 + more, sentQty: 2 }] })
})
