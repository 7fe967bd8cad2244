import { expect, test } from 'vitest'
import { parameters } from '../engine/parameters'
import { members } from '../memberSystem/people'
import type { Fields } from '../service'
import type { Order } from '../till/orders'
import { createWorld } from '../world'
import { catalogue } from '../world/catalogue'
import { paysAgain, unearnedCoupons, wrongCouponStates } from './benefits'
import { chargedOtherwise } from './prices'

const world = createWorld()
const [shirt, cardigan] = [1001, 1004].map((id) => catalogue(world).skus.find(({ productId }) => productId === id)!)
const line = (seq: number, { skuId, productId, retailPrice }: typeof shirt, payamount: number, more: Fields = {}) => ({
  ...{ seq, skuId, productId, retailPrice, payamount },
  ...{ qty: Math.sign(payamount), saleTypeID: 4, activiteId: 0, activiteId1: 0, ...more },
})
const order = (billCode: string, saleTypeId: number, detailList: Fields[], more: Fields = {}) =>
  ({
    ...{ billCode, saleTypeId, detailList, scPayList: [], couponList: [], mbCardCode: 'VIP00001' },
    payamount: detailList.reduce((sum, { payamount }) => sum + Number(payamount), 0),
    ...more,
  }) as unknown as Order

const discount = { couponCode: 'YHQ1004', couponTypeid: 2 }
const sold = order('A', 4, [line(1, shirt, 102.15, { couponDiscount: 0.9 })], { couponList: [discount] })
const back = { sourceBillNo: 'A', sourceSeq: 1 }
const otherSize = order('B', 19, [line(1, shirt, -102.15, back), line(2, shirt, 102.15)])

test.each<[string, Order[], used: boolean, faults: number]>([
  ['sold with it', [sold], true, 0],
  ['free beside its goods', [sold], false, 1],
  ['free after an exchange of sizes', [sold, otherSize], false, 1],
  ['free after a return', [sold, order('B', 5, [line(1, shirt, -102.15, back)])], false, 0],
  ['used up after a return', [sold, order('B', 5, [line(1, shirt, -102.15, back)])], true, 1],
])('the rules know whether a discount coupon is in the right state (%s)', (_, all, used, faults) => {
  members(world)[0].coupons.find(({ couponCode }) => couponCode === discount.couponCode)!.used = used
  expect(wrongCouponStates(world, all)).toHaveLength(faults)
})

test('the rules report an exchange to another size for which the customer pays again', () => {
  const paid = (amount: number) => ({ ...otherSize, scPayList: [{ payTypeId: 0, amount }] }) as Order
  expect(paysAgain(world, [paid(0)])).toEqual([])
  expect(paysAgain(world, [paid(50)])).toEqual(['B: the customer has paid 50 for goods that were paid for'])
})

test("the rules accept a member's promoted price, and a lower one only when a coupon is used", () => {
  const promoted = (payamount: number, couponList: Fields[] = []) =>
    chargedOtherwise(world, [order('C', 4, [line(1, cardigan, payamount, { activiteId: 501 })], { couponList })])
  expect(promoted(182.32)).toEqual([])
  expect(promoted(164.09, [discount])).toEqual([])
  expect(promoted(164.09)).toEqual(['C: 针织开衫 for 164.09, which costs 182.32'])
  const cents = { ...parameters(world) }
  Object.assign(parameters(world), { SD0025: '1', SD0028: '1' })
  expect(promoted(182.4)).toEqual([])
  expect(promoted(182.3)).toEqual(['C: 针织开衫 for 182.3, which costs 182.4'])
  Object.assign(parameters(world), cents)
})

test("the rules report a coupon whose minimum amount or quantity isn't reached, also after a return", () => {
  const early = (...used: Parameters<typeof order>) => unearnedCoupons(world, [order(...used)])
  const using = (...codes: string[]) => ({ couponList: codes.map((couponCode) => ({ couponCode })) })
  const two = [line(1, shirt, 129), line(2, shirt, 129)]
  expect(early('A', 4, two, using('YHQ1001', 'YHQ1010'))).toEqual([])
  expect(early('A', 4, [line(1, shirt, 90)], using('YHQ1001', 'YHQ1004'))).toEqual([])
  expect(early('A', 4, [line(1, shirt, 60)], using('YHQ1001', 'YHQ1010'))).toHaveLength(2)
  const paying = { ...using('YHQ1001'), scPayList: [{ balanceNumber: 'YHQ1001', amount: 20 }] }
  expect(early('B', 5, [line(1, shirt, -129, back), line(2, shirt, 60, back)], paying)).toHaveLength(1)
  expect(early('B', 19, [line(1, shirt, -60, back), line(2, shirt, 60)], paying)).toEqual([])
})
