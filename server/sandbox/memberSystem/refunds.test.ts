import { expect, test } from 'vitest'
import type { Fields } from '../service'
import { orders } from '../till/orders'
import { createWorld } from '../world'
import { giveBack } from './refunds'
import { operations } from './operations'
import { fanCoupons } from './outsideCoupons'
import { members } from './people'

test('a discount or gift coupon is free again once all its goods and exchanges are returned', () => {
  const world = createWorld()
  const { cardCode, coupons } = members(world).find((member) => member.coupons.length)!
  const [coupon] = coupons
  const order = (billCode: string, detailList: Fields[], couponList: Fields[] = []) =>
    ({ billCode, mbCardCode: cardCode, detailList, couponList, scPayList: [] }) as never
  const back = (sourceSeq: number, sourceBillNo = 'XS1') => ({ qty: -1, sourceBillNo, sourceSeq })
  const gift = { qty: 1, saleTypeID: 2, giftCouponCode: coupon.couponCode }
  const freedBy = (used: Fields, ...returns: [lines: Fields[], coupons?: Fields[]][]) => {
    const sold = [{ qty: 1 }, { qty: 1 }, gift].map((line, at) => ({ ...line, seq: at + 1 }))
    orders(world).splice(0, Infinity, order('XS1', used.isGift ? sold : sold.slice(0, 2), [used]))
    coupon.used = true
    return returns.map(([lines, coupons], at) => {
      const one = order(`XS${at + 2}`, lines, coupons) as Fields
      giveBack(world, one)
      orders(world).push(one as never)
      return !coupon.used
    })
  }
  const discount = { ...coupon, isGift: false }
  expect(freedBy(discount, [[back(1)]], [[back(2)]])).toEqual([false, true])
  // One piece is exchanged, and the piece that replaced it is returned first.
  const exchange: [Fields[], Fields[]] = [[back(1), { qty: 1, seq: 2 }], [discount]]
  expect(freedBy(discount, exchange, [[back(2, 'XS2')]], [[back(2)]])).toEqual([false, false, true])
  const gives = { ...coupon, isGift: true }
  expect(freedBy(gives, [[back(1)]], [[back(2)]], [[back(3)]])).toEqual([false, false, true])
})

test("the member system returns the end date of a fan's coupon, because a return needs it", () => {
  const world = createWorld()
  const [{ couponCode, effectiveEnd }] = fanCoupons(world)
  expect(operations.GetCouponEffByCode(world, { couponCodes: [couponCode] }, {} as never)).toMatchObject({
    data: [{ couponCode, effEndTime: effectiveEnd }],
  })
})

test('a coupon used as payment is free again only when its whole amount has been refunded', () => {
  const world = createWorld()
  const [{ cardCode, coupons }] = members(world)
  const [coupon] = coupons
  const pays = (...amounts: number[]) =>
    amounts.map((amount) => ({ payTypeId: 5, balanceNumber: coupon.couponCode, amount, ofReturn: true, sourceSeq: 1 }))
  coupon.used = true
  const isUsed = [pays(20), pays(-20, 12), pays(-12)].map((scPayList, at) => {
    const order = { billCode: `XS${at}`, mbCardCode: cardCode, detailList: [], scPayList } as never
    if (at) giveBack(world, order)
    orders(world).push(order)
    return coupon.used
  })
  expect(isUsed).toEqual([true, true, false])
})
