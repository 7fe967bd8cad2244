import { expect, test } from 'vitest'
import type { BatchQuantity } from '@/bills/questions'
import { countOf, spreadOverBatches, scanVerdict, withInQty, type ArrivedLine } from './receiving'
import { transferReceipt, type ReceiptHeader } from './transferReceipt'

const line = (fields: Partial<ArrivedLine>) =>
  ({ id: 1, skuId: 1, retailPrice: 0.1, outQty: 4, inQty: 0, batchNo: '', ...fields }) as ArrivedLine

test('an amount uses the price of the price system, or else the price of the goods', () => {
  expect([withInQty(line({}), 3).inAmount, withInQty(line({ inRetailPrice: 2 }), 3).inAmount]).toEqual([0.3, 6])
})

test('missing and excess pieces are counted separately, and the totals say what later lines lack', () => {
  const quantities = [{ inQty: 3 }, { inQty: 6 }, { inQty: 4 }, { outQty: 0, inQty: '' as const }]
  const lines = quantities.map((fields, skuId) => line({ skuId, ...fields }))
  const bill = { lines, totalCount: 4, totalQty: 13, totals: { outQty: 12 } }
  expect(countOf(bill)).toEqual({ isComplete: true, outQty: 12, inQty: 13, missing: 1, excess: 2 })
  expect(countOf({ ...bill, totalCount: 90, totalQty: 70, totals: { outQty: 72 } })).toMatchObject({
    isComplete: false,
    missing: 4,
    excess: 2,
  })
})

test.each([2, 60])('pieces that arrived in another batch are neither missing nor surplus on %i lines', (totalCount) => {
  const sent = line({ batchNo: 'A', lotMgt: true })
  const arrived = line({ inBatchNo: 'B', lotMgt: true, outQty: 0, inQty: 4 })
  const lines = totalCount > 2 ? [sent] : [sent, arrived]
  const { missing, excess } = countOf({ lines, totalCount, totalQty: 120, totals: { outQty: 120 } })
  expect(missing + excess).toBe(0)
})

// The SKU was sent in two lines.
const sent = [
  { skuId: 1, qty: 2 },
  { skuId: 1, qty: 3 },
]
test.each([
  ['3', 1, 4, { recordableQty: 1 }],
  ['3', 1, 6, { isSuccess: false, failedMsg: 'SKU: A1调入数量大于调出数量，请核对' }],
  ['3', 2, 1, { isSuccess: false, failedMsg: '来源单不存在SKU: A1' }],
  ['2', 1, 6, { recordableQty: -1 }],
  [undefined, 2, 1, {}],
])('KC0011 %s gives the expected answer to a scan of SKU %i up to %i pieces', (KC0011, skuId, newQty, verdict) => {
  expect(scanVerdict({ skuId, skuCode: 'A1', newQty }, sent, KC0011)).toEqual(verdict)
})

const batch = (billId: number, batchNo: string, nowQty: number) =>
  ({
    billId,
    batchNo,
    nowQty,
    skuId: 1,
    outQty: billId ? 4 : 0,
    productionDate: '',
    expirationDate: '',
  }) as BatchQuantity
test.each([
  [
    'its own batch and a new one',
    line({ batchNo: 'A', remark: '急' }),
    [batch(1, 'A', 3), batch(0, 'B', 1)],
    {
      upd: [{ id: 1, batchNo: 'A', inBatchNo: 'A', inQty: 3, outQty: 4, remark: '急' }],
      add: [{ id: 0, batchNo: '', inBatchNo: 'B', inQty: 1, outQty: 0, outAmount: 0, remark: '' }],
      del: [],
    },
  ],
  [
    'only another batch than it was sent in',
    line({ batchNo: 'A', inBatchNo: 'A', inQty: 4 }),
    [batch(0, 'B', 4)],
    {
      upd: [{ id: 1, batchNo: 'A', inBatchNo: '', inQty: 0, inAmount: 0, outQty: 4 }],
      add: [{ inBatchNo: 'B' }],
      del: [],
    },
  ],
  [
    'only another batch, and sent in none',
    line({ inBatchNo: 'A', inQty: 4 }),
    [batch(0, 'B', 4)],
    { upd: [], add: [{ inBatchNo: 'B' }], del: [{ id: 1 }] },
  ],
  ...[2, 0].map((billId): [string, ArrivedLine, BatchQuantity[], object] => [
    `a batch that another line was sent in (named as ${billId})`,
    line({ batchNo: 'A' }),
    [batch(billId, 'C', 4)],
    {
      upd: [
        { id: 2, batchNo: 'C', inBatchNo: 'C', inQty: 4 },
        { id: 1, inQty: 0 },
      ],
      add: [],
      del: [],
    },
  ]),
])('a line changes as expected when its pieces arrive in %s', (_case, arrived, chosen, changes) => {
  expect(spreadOverBatches(arrived, chosen, [arrived, line({ id: 2, batchNo: 'C' })])).toMatchObject(changes)
})

test.each([
  [{ inBillStatus: 0 }, true],
  [{ inBillStatus: 0, inCreatedBy: '李敏' }, false],
  // There is nothing to save any more.
  [{ inBillStatus: 1 }, false],
  [{ inBillStatus: 4, isAdjust: true }, false],
])('a receipt with %o is unclaimed: %s', (header, waits) => {
  expect(transferReceipt.isUnclaimed!(header as unknown as ReceiptHeader)).toBe(waits)
})
