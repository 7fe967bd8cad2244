import { expect, test } from 'vitest'
import { autoAdjust, type Shortage } from './autoAdjust'
import { lastCodes } from '../lines/uniqueCodes'
import type { BillLine, LineChanges } from '../lines/line'

const line = (fields: Partial<BillLine>) => ({ skuId: 1, retailPrice: 10, ...fields }) as BillLine
const short = (fields: Partial<Shortage>) => line({ outQty: 8, ...fields }) as Shortage
const withQty = (of: BillLine, qty: number) => ({ ...of, outQty: qty, outAmount: qty * of.retailPrice })
const onBill = new Set(['OLD'])
const cut = (rows: Shortage[], changes: LineChanges) => autoAdjust(rows, changes, { qtyKey: 'outQty', withQty, onBill })

test.each<[string, Shortage, LineChanges, object]>([
  [
    'a saved line is lowered',
    short({ id: 7, invQty: 5 }),
    {},
    { upd: [{ id: 7, outQty: 5, outAmount: 50, originQty: 8 }], del: [] },
  ],
  [
    'a saved line without stock is deleted',
    short({ id: 7, invQty: 0 }),
    { upd: [line({ id: 7 })] },
    { upd: [], del: [{ id: 7 }] },
  ],
  [
    'a changed line keeps its changes',
    short({ id: 7, invQty: 5 }),
    { upd: [line({ id: 7, outQty: 8, remark: '急' })] },
    { upd: [{ id: 7, outQty: 5, remark: '急' }] },
  ],
  [
    'a new line is lowered with its codes',
    short({ id: 0, invQty: 1, uniqueMgt: true }),
    { add: [line({ outQty: 2, uniqueCodes: ['A', 'B'] })] },
    { add: [{ outQty: 1, uniqueCodes: ['A'] }] },
  ],
  [
    'a new line without stock is left out',
    short({ id: 0, invQty: 0 }),
    { add: [line({ outQty: 8 })] },
    { add: [], upd: [], del: [] },
  ],
  [
    'only the batch that is short is lowered',
    short({ id: 0, invQty: 1, batchNo: 'X' }),
    { add: [line({ batchNo: 'Y', outQty: 3 }), line({ batchNo: 'X', outQty: 3 })] },
    { add: [{ outQty: 3 }, { outQty: 1 }] },
  ],
  [
    'of two new lines, from two orders, only the one that is short',
    short({ id: 0, outQty: 5, invQty: 0, batchNo: 'X' }),
    { add: [6, 5].map((outQty) => line({ batchNo: 'X', outQty, sbillNo: `XH${outQty}` } as object)) },
    { add: [{ outQty: 6 }] },
  ],
  [
    'of two new lines, from two orders, the second one, where the check counts their batch together',
    short({ id: 0, outQty: 11, invQty: 8, batchNo: 'X' }),
    { add: [6, 5].map((outQty) => line({ batchNo: 'X', outQty, sbillNo: `XH${outQty}` } as object)) },
    { add: [{ outQty: 6 }, { outQty: 2 }] },
  ],
  [
    'new pieces of another order get what a saved line leaves in their batch',
    { ...short({ id: 7, outQty: 6, invQty: 7 }), sbillNo: 'XH1' } as Shortage,
    { add: [line({ outQty: 2, sbillNo: 'XH2' } as object)] },
    { add: [{ outQty: 1 }], upd: [{ id: 7, outQty: 6 }] },
  ],
  [
    'of two lines of one SKU only the one that is short',
    short({ id: 7, invQty: 1 }),
    { upd: [line({ id: 6, outQty: 3 }), line({ id: 7, outQty: 3 })] },
    {
      upd: [
        { id: 6, outQty: 3 },
        { id: 7, outQty: 1 },
      ],
    },
  ],
  [
    'a shortage may name its quantity otherwise than the bill: the codes go with their pieces',
    short({ id: 7, outQty: undefined, qty: 6, invQty: 4, uniqueMgt: true }),
    {},
    { upd: [{ id: 7, outQty: 4 }], giveUps: [{ skuId: 1, qty: 2 }] },
  ],
  [
    'of a saved line with new pieces the new ones go first',
    short({ id: 7, outQty: 5, invQty: 4, uniqueMgt: true }),
    { add: [line({ outQty: 2, uniqueCodes: ['A', 'B'] })] },
    { add: [], upd: [{ id: 7, outQty: 4, uniqueCodes: ['A'] }], giveUps: [] },
  ],
  [
    "a piece that the bill has already takes no new one's place",
    short({ id: 7, outQty: 4, invQty: 2, uniqueMgt: true }),
    { add: [line({ outQty: 3, uniqueCodes: ['OLD', 'A', 'B'] }), line({ skuId: 2, outQty: 1, uniqueCodes: ['OLD'] })] },
    { add: [], upd: [{ id: 7, outQty: 2, uniqueCodes: ['A'] }], giveUps: [] },
  ],
  [
    'nor is it missed where the others suffice',
    short({ id: 7, outQty: 3, invQty: 2, uniqueMgt: true }),
    { add: [line({ outQty: 2, uniqueCodes: ['OLD', 'A'] })] },
    { add: [], upd: [{ id: 7, outQty: 2, uniqueCodes: ['A'] }], giveUps: [] },
  ],
  [
    'and then saved codes',
    short({ id: 7, outQty: 5, invQty: 1, uniqueMgt: true }),
    { add: [line({ outQty: 2, uniqueCodes: ['A', 'B'] })] },
    { upd: [{ id: 7, outQty: 1, uniqueCodes: [] }], giveUps: [{ skuId: 1, qty: 2 }] },
  ],
])('a bill is adjusted to the stock as expected (%s)', (_case, row, changes, expected) => {
  expect(cut([row], changes)).toMatchObject(expected)
})

test('giving up pieces also deletes the last codes of their line that aren’t deleted yet', () => {
  const line = { skuId: 1, outIqueBasicDto: [7, 8, 9].map((id) => ({ id, productUniqueCode: `U${id}` })) } as BillLine
  expect(lastCodes([line], [{ skuId: 1, qty: 1 }], [{ id: 9 }])).toEqual([{ id: 8 }])
})
