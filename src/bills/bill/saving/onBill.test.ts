import { expect, test } from 'vitest'
import type { BillLine } from '../../lines/line'
import { findOnBill } from './onBill'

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
  'codes of pieces that a long bill had before %s: they are looked for on their line, wherever it stands',
  async (_case, codes, found) => {
    const fetchLines = async () => ({ items: [line(130, codes)], totalCount: 2, totalQty: 6 })
    const bill = { id: 57, searched: '', kind: { qtyKey: 'outQty', fetchLines } }
    const sent = { ...line(130), originQty: 3, uniqueCodes: ['U1', 'U2', 'U3'] }
    const note = { changes: { upd: [sent], areScans: true }, had: { 130: 3 } }
    const look = await findOnBill(bill as never, note, { items: [line(1)], totalCount: 2, totalQty: 6 })
    expect(look.found).toBe(found)
  },
)
