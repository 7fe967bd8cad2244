import { expect, test } from 'vitest'
import { createServer } from '../../app'
import { catalogue } from '../world/catalogue'
import { fetched } from './onlineOrder'
import { countPiece, deliver } from './onlineReview'
import type { OnlineOrder } from './onlineTypes'

test.each([
  ['', '', ['0', '1']],
  ['A', 'B', ['0', '1A']],
])(
  'a cancelled piece that is taken out of the parcel is subtracted from its own line (%s%s)',
  (kept, productUniqueCode, left) => {
    const { world } = createServer({}).sandbox!
    const { skuId, barcode: skuCode } = catalogue(world).skus[0]
    const lines = [kept, productUniqueCode].map((code, qty) => ({
      skuId,
      qty,
      checkQty: 1,
      codes: code ? [code] : [],
      batches: [],
    }))
    countPiece(world, { dispatchStatus: 2, lines } as unknown as OnlineOrder, { skuCode, productUniqueCode, qty: -1 })
    expect(lines.map(({ checkQty, codes }) => `${checkQty}${codes}`)).toEqual(left)
  },
)

test('a piece whose batch is refused stays in the parcel, with its code', () => {
  const { world } = createServer({}).sandbox!
  const { skuId, barcode: skuCode } = catalogue(world).skus[0]
  const line = { skuId, qty: 1, checkQty: 1, codes: ['U1'], batches: [] }
  const order = { dispatchStatus: 2, lines: [line] } as unknown as OnlineOrder
  expect(() => countPiece(world, order, { skuCode, productUniqueCode: 'U1', batchNo: 'B9', qty: -1 })).toThrow('B9')
  expect(line).toMatchObject({ checkQty: 1, codes: ['U1'] })
})

test('a pickup order can be reviewed again, and is handed over only with its pickup code, if any', () => {
  const { world } = createServer({}).sandbox!
  const order = {
    dispatchStatus: 2,
    distributionModeid: fetched,
    pickupCode: '6688',
    isReviewed: true,
    lines: [],
  } as unknown as OnlineOrder
  expect(deliver(world, order, { isHandSend: false, selfCode: '' })).toEqual({ isShipped: false })
  expect(() => deliver(world, order, { isHandSend: true, selfCode: '' })).toThrow('请输入提货码')
  // Orders from a till have no pickup code, so none is required.
  expect(deliver(world, { ...order, pickupCode: '' }, { isHandSend: true, selfCode: '' })).toEqual({ isShipped: true })
})
