import { beforeEach, expect, test } from 'vitest'
import type { Coupon } from '@/members'
import { newSale, sale } from '../sale/state'
import { settledChoice } from './choice'

beforeEach(() => void Object.assign(sale, newSale()))

test('a piece that was looked up before a regular-price coupon was chosen gets no promotion', () => {
  const activity = { activityId: 5, activityTypeId: 1, activityCode: 'A5', activityName: '8 折' }
  const found = { goods: { productId: 1, skuId: 1 }, offers: { activities: [activity] } }
  expect(settledChoice(found)).toEqual([activity])
  sale.membershipCoupon = [{ couponCode: 'Q1', regularSaleEnabled: true } as Coupon]
  expect(settledChoice(found)).toEqual([])
})
