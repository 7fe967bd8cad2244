import { expect, test } from 'vitest'
import type { Fields } from '../../service'
import { createWorld } from '../../world'
import { orders } from '../orders'
import { cartWithPromotions, offersOf, satisfied, flashSaleShortages } from './prices'

const line = (seq: number, productId: number, qty: number, retailPrice: number, more: Fields = {}): Fields => ({
  seq,
  skuId: seq,
  productId,
  qty,
  retailPrice,
  prevailingPrice: retailPrice,
  membershipPrice: retailPrice,
  payamount: retailPrice * qty,
  saleTypeID: 4,
  activiteId: 0,
  activiteId1: 0,
  ...more,
})

test('a discount on the whole order is split to the cent, and applies only from its minimum sum', () => {
  const world = createWorld()
  const lines = [
    line(1, 1001, 1, 333.33, { activiteId: 601 }),
    line(2, 1004, 1, 259, { activiteId: 501, activiteId1: 601 }),
  ]
  expect(satisfied(world, { spDellist: lines })).toMatchObject([{ activityId: 601 }])
  const [shirt, cardigan] = cartWithPromotions(world, { spDellist: lines })
  expect([shirt.payamount, cardigan.payamount]).toEqual([302.5, 188.03])
  expect(cartWithPromotions(world, { spDellist: lines.slice(1) })).toMatchObject([
    { payamount: 207.2, matchRule: true, matchRule1: false },
  ])
})

test('a flash sale ends after five pieces, and socks are cheaper together with their trousers', () => {
  const world = createWorld()
  expect(offersOf(world, 1008)).toHaveLength(1)
  expect(flashSaleShortages(world, [{ activityId: 504, skuQty: 6 }])).toHaveLength(1)
  orders(world).push({ detailList: [{ activiteId: 504, qty: 5 }] } as never)
  expect(offersOf(world, 1008)).toHaveLength(0)
  const [trousers, socks] = cartWithPromotions(world, {
    spDellist: [line(1, 1015, 2, 159, { activiteId: 503 }), line(2, 1022, 1, 29.9, { activiteId: 503, saleTypeID: 2 })],
  })
  expect([trousers.payamount, trousers.swapProductQty, socks.payamount]).toEqual([318, 2, 9.9])
})

test('a member promotion is offered only to members, and another one needs two pieces', () => {
  const world = createWorld()
  expect([offersOf(world, 1006), offersOf(world, 1006, { memberModel: {} })]).toMatchObject([[], [{ activityId: 505 }]])
  const costs = (qty: number) =>
    cartWithPromotions(world, { spDellist: [line(1, 1002, qty, 200, { activiteId: 506 })] })[0].payamount as number
  expect([costs(1), costs(2)]).toEqual([200, 320])
})
