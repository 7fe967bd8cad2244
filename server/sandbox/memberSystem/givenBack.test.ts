import { expect, test } from 'vitest'
import type { Fields } from '../service'
import { orders } from '../till/orders'
import { createWorld } from '../world'
import { giveBack } from './givenBack'
import { members } from './people'

test('a discount coupon is free once all its goods are back, and not when others were had with it', () => {
  const world = createWorld()
  const { cardCode, coupons } = members(world).find((member) => member.coupons.length)!
  const [coupon] = coupons
  const order = (billCode: string, detailList: Fields[], couponList: Fields[] = []) =>
    ({ billCode, mbCardCode: cardCode, detailList, couponList, scPayList: [] }) as never
  const back = { qty: -1, sourceBillNo: 'XS1' }
  const sold = [{ qty: 1 }, { qty: 1 }]
  const freedBy = (...returns: Fields[]) => {
    orders(world).splice(0, Infinity, order('XS1', sold, [coupon]))
    coupon.used = true
    for (const one of returns) {
      giveBack(world, one)
      orders(world).push(one as never)
    }
    return !coupon.used
  }
  expect([
    freedBy(order('XS2', [back])),
    freedBy(order('XS2', [back]), order('XS3', [back])),
    freedBy(order('XS2', [back, back, { qty: 1 }], [coupon])),
  ]).toEqual([false, true, false])
})
