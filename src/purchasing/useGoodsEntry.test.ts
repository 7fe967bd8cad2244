import { expect, test } from 'vitest'
import type { BillLine } from '@/bills/lines'
import { priceModes } from './headerRows'
import { batchLines } from './useGoodsEntry'

const line = (id: number, batchNo: string, qty: number, skuId = 1, arrivalOrderDtlId = 0) =>
  ({ id, skuId, batchNo, qty, originQty: qty, arrivalOrderDtlId }) as unknown as BillLine
const chosen = (...batches: [batchNo: string, nowQty: number][]) =>
  batches.map(([batchNo, nowQty]) => ({ batchNo, nowQty, billId: 0, skuId: 1, productionDate: '', expirationDate: '' }))

test.each([
  // lines, the one that was opened, what was chosen → line, batch and pieces of each row
  ['moved to another batch, pieces stand in the bill once', [line(1, 'B', 5)], 0, chosen(['N', 5]), ['1 N 5']],
  [
    'a line without a batch takes the first, the next one is new',
    [line(1, '', 5)],
    0,
    chosen(['B', 3], ['N', 2]),
    ['1 B 3', '0 N 2'],
  ],
  [
    'a batch that has a line keeps it',
    [line(1, '', 5), line(2, 'N', 1)],
    0,
    chosen(['N', 2], ['B', 4]),
    ['2 N 2', '1 B 4'],
  ],
  [
    'gone into a batch that has a line, pieces leave their own',
    [line(1, 'B', 5), line(2, 'N', 1)],
    0,
    chosen(['N', 6]),
    ['2 N 6', '1 B 0'],
  ],
  [
    'other goods are left alone',
    [line(1, 'B', 5), line(3, '', 1, 2)],
    0,
    chosen(['B', 2], ['N', 3]),
    ['1 B 2', '0 N 3'],
  ],
  [
    'each order keeps its line in a batch that both have',
    [line(1, 'B', 5, 1, 41), line(2, 'B', 6, 1, 42)],
    1,
    chosen(['B', 6]),
    ['2 B 6'],
  ],
  [
    'the pieces of another order don’t get the batch that is left over',
    [line(1, '', 5, 1, 41), line(2, '', 6, 1, 42)],
    0,
    chosen(['B', 3], ['N', 2]),
    ['1 B 3', '0 N 2'],
  ],
])('batches chosen for a bill line: %s', (_case, lines, at, data, rows) => {
  expect(
    batchLines({ data, modifyItem: lines[at] }, lines).map(({ id, batchNo, qty }) => `${id} ${batchNo} ${qty}`),
  ).toEqual(rows)
})

test("pieces join their batch's line even before it is loaded, whether or not the user saw it", () => {
  const rows = (billId: number) =>
    batchLines(
      { data: [{ ...chosen(['N', 3])[0], billId }, ...chosen(['B', 2])], modifyItem: line(1, 'B', 5) },
      [line(1, 'B', 5)],
      [line(8, 'N', 4), line(9, '', 2)],
    ).map(({ id, batchNo, qty, originQty }) => `${id} ${batchNo} ${originQty} → ${qty}`)
  expect([rows(0), rows(8)]).toEqual([
    ['8 N 4 → 7', '1 B 5 → 2'],
    ['8 N 4 → 3', '1 B 5 → 2'],
  ])
})

test('a line that is split into two batches splits its amount by their pieces', () => {
  const priced = { ...line(1, '', 10), settlementPrice: 5.2, settlementAmount: 52 } as BillLine
  const rows = batchLines({ data: chosen(['B', 3], ['N', 7]), modifyItem: priced }, [priced])
  expect(rows.map(({ settlementAmount }) => settlementAmount)).toEqual([15.6, 36.4])
})

test.each([
  ['in another batch', 'N'],
  ['still without one', ''],
])('pieces that had another price keep it: %s', (_case, batchNo) => {
  const priced = (id: number, batchNo: string, qty: number, settlementPrice: number) =>
    ({ ...line(id, batchNo, qty), settlementPrice, settlementAmount: settlementPrice * qty }) as BillLine
  const lines = [priced(1, 'B', 5, 30), priced(2, batchNo, 3, 40)]
  const rows = batchLines({ data: chosen(['B', 4], ['N', 4]), modifyItem: lines[0] }, lines)
  expect(rows.map((row) => [row.id, row.settlementPrice, row.settlementAmount])).toEqual([
    [1, 30, 120],
    [2, 40, 160],
  ])
})

test('only the price modes that the chain uses are offered, in the order of its dictionary', () => {
  const items = [11, 12, 21, 23, 24, 25].map((itemValue) => ({ itemValue }))
  const used = (parameters: Record<string, string>) => priceModes(items, parameters).map(({ itemValue }) => itemValue)
  expect([
    used({ MC0005: '1', CG0015: '0' }),
    used({ MC0005: '1', CG0015: '1' }),
    used({ MC0005: '0', CG0015: '0' }),
  ]).toEqual([
    [12, 21, 23, 24, 25],
    [21, 23, 24, 25],
    [12, 21, 23, 24],
  ])
})
