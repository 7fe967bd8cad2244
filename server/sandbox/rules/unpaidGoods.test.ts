import { expect, test } from 'vitest'
import type { Fields } from '../service'
import type { Order } from '../till/orders'
import { createWorld } from '../world'
import { catalogue } from '../world/catalogue'
import { notePrices } from '../till/sentOrder'
import { unpaidGoods, usedTwice } from './unpaidGoods'

const world = createWorld()
const [shirt, trousers, socks, jacket] = [1001, 1002, 1022, 1013].map(
  (id) => catalogue(world).skus.find(({ productId }) => productId === id)!.skuId,
)
const line = (seq: number, skuId: number, qty: number, payamount: number, more: Fields = {}): Fields => ({
  seq,
  skuId,
  qty,
  payamount,
  retailPrice: catalogue(world).sku(skuId).retailPrice,
  ...more,
})
const order = (billCode: string, detailList: Fields[], couponList: Fields[] = []) =>
  ({
    billCode,
    detailList,
    couponList,
    scPayList: [],
    payamount: detailList.reduce((sum, { payamount }) => sum + Number(payamount), 0),
  }) as unknown as Order
const back = { sourceBillNo: 'A', sourceSeq: 1 }
const gift = { couponCode: 'YHQ1006', isGift: true, giftQty: 1 }
const discount = { couponCode: 'YHQ1004' }

// The order itself doesn't store that its price was typed.
const typed = order('T', [line(1, trousers, 2, 99.9)])
notePrices(world, { sdPosOrderInputDto: { ...typed, detailList: [{ typedPrice: 49.95 }] } })

test.each<[string, Order[], number]>([
  ['a gift for its trousers', [order('A', [line(1, trousers, 1, 199), line(2, socks, 1, 0)])], 0],
  ['a price that a cashier has typed', [typed], 0],
  ['two gifts for one pair', [order('A', [line(1, trousers, 1, 199), line(2, socks, 2, 0)])], 1],
  [
    'a gift without its trousers',
    [order('A', [line(1, trousers, 1, 199), line(2, socks, 1, 0)]), order('B', [line(1, trousers, -1, -199, back)])],
    1,
  ],
  [
    'a coupon that gives a gift again after an exchange',
    [
      order('A', [line(1, shirt, 1, 129), line(2, socks, 1, 0, { giftCouponCode: 'YHQ1006' })], [gift]),
      order('B', [line(1, shirt, -1, -129, back), line(2, shirt, 1, 129), line(3, socks, 1, 0)]),
    ],
    1,
  ],
  [
    'a discount for as much as came back',
    [
      order('A', [line(1, shirt, 1, 116.1)], [discount]),
      order('B', [line(1, shirt, -1, -116.1, back), line(2, jacket, 1, 686.1)]),
    ],
    0,
  ],
  [
    'a discount for more than came back',
    [
      order('A', [line(1, shirt, 1, 116.1)], [discount]),
      order('B', [line(1, shirt, -1, -116.1, back), line(2, jacket, 1, 570)]),
    ],
    1,
  ],
])('the rules know whether all goods were paid for (%s)', (_, all, faults) =>
  expect(unpaidGoods(world, all)).toHaveLength(faults),
)

test('the rules report a coupon that was used for two sales, unless the first was returned', () => {
  const first = order('A', [line(1, shirt, 1, 116.1)], [discount])
  const second = order('C', [line(1, shirt, 1, 116.1)], [discount])
  expect(usedTwice([first, second])).toEqual(['coupon YHQ1004 was used for two sales'])
  expect(usedTwice([first, order('B', [line(1, shirt, -1, -116.1, back)]), second])).toEqual([])
})
