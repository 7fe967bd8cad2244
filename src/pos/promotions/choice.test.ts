import { beforeEach, expect, test } from 'vitest'
import type { Coupon } from '@/members'
import { posSale, sale } from '../sale/state'
import { settledChoice } from './choice'

beforeEach(() => void Object.assign(sale, posSale()))

test('a piece that was looked up before a coupon for regular prices was chosen comes in without its promotion', () => {
  const activity = { activityId: 5, activityTypeId: 1, activityCode: 'A5', activityName: '8 折' }
  const found = { goods: { productId: 1, skuId: 1 }, offers: { activities: [activity] } }
  expect(settledChoice(found)).toEqual([activity])
  sale.membershipCoupon = [{ couponCode: 'Q1', regularSaleEnabled: true } as Coupon]
  expect(settledChoice(found)).toEqual([])
})
