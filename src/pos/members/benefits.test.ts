import { beforeEach, expect, test } from 'vitest'
import type { CashRule, Coupon } from '@/members'
import { state } from '@/store'
import { newSale, sale } from '../sale/state'
import type { CartLine } from '../sale/sale'
import { toggled, VerifyCouponMinDiscount } from '../coupons/coupons'
import { benefitPayments } from './benefits'
import { cashOutReminder, computingIntegral, mostPoints, pointsFault, subscriptionRatio } from './points'

const t = (_key: string, text: string, ...values: unknown[]) =>
  text.replace(/\{(\d)\}/g, (_gap, at) => String(values[Number(at)]))
const rule = {
  integral: 100,
  cashAmount: 1,
  limitTypeid: 2,
  limitDown: 10,
  limitUp: 50,
  abovePayamount: 50,
} as CashRule
const coupon = (couponCode: string, more: Partial<Coupon> = {}) =>
  ({ couponCode, couponName: couponCode, couponTypeid: 1, denomination: 20, ...more }) as Coupon

beforeEach(() => void Object.assign(sale, newSale()))

test.each<[string, Partial<CashRule>, number, number, number]>([
  ['parts of the order', {}, 99.5, 995, 4975],
  ['parts of what comes back', {}, -100, 1000, 5000],
  ['amounts, whatever the order', { limitTypeid: 1, limitDown: 1, limitUp: 20 }, 5, 100, 2000],
  ['a rule without points allows none', { integral: undefined }, 100, 0, 0],
])('the limits for points: %s', (_case, change, payamount, down, up) => {
  expect(subscriptionRatio({ ...rule, ...change }, payamount)).toEqual({ down, up })
})

test('the hint for points names the fewest that the rule accepts', () => {
  const change = { cashAmount: 3, limitTypeid: 1, limitDown: 10, limitUp: 100 }
  expect(cashOutReminder({ ...rule, ...change }, 100, t)).toContain('下限334')
})

test('points are worth exactly their rate, and nothing if there is no rate', () => {
  expect(computingIntegral(150, rule)).toEqual({ payRate: 0.01, amount: 1.5 })
  expect(computingIntegral(150, { ...rule, integral: 0 }).amount).toBe(0)
})

test.each<[string, number, Partial<CashRule>, number, Coupon[], string | undefined]>([
  ['both ends belong to the range', 1000, {}, 100, [], undefined],
  ["one more doesn't", 5001, {}, 100, [], '积分兑换范围不满足1000-5000积分'],
  ['only whole steps', 1050, { limitIntegralAble: true, limitIntegral: 100 }, 100, [], '积分兑换基数 100'],
  [
    'the least is that of the payment page, which rounds nothing',
    333,
    { integral: 100, cashAmount: 3, limitTypeid: 1, limitDown: 10, limitUp: 100 },
    100,
    [],
    '积分兑换范围不满足334-3333积分',
  ],
  ['an order of the least sum is enough', 500, {}, 50, [], undefined],
  ["a smaller one isn't", 500, {}, 49.99, [], '消费金额满50.00才能使用积分！'],
  [
    'some coupons go alone',
    1000,
    {},
    100,
    [coupon('A', { integralDeductionDisabled: true })],
    '使用的券不允许积分抵现',
  ],
])('paying with points: %s', (_case, points, change, payamount, coupons, words) => {
  expect(pointsFault(points, { ...rule, ...change }, { payamount, coupons }, t)).toBe(words)
})

test('the most points that can be used depend on limits, steps, the balance and the sum due', () => {
  expect([
    mostPoints(rule, 100, 9999),
    mostPoints(rule, 100, 1234),
    mostPoints({ ...rule, limitIntegralAble: true, limitIntegral: 500 }, 100, 1234),
    mostPoints(rule, 100, 999),
    mostPoints({ ...rule, limitTypeid: 1, limitUp: 500 }, 60, 99_999),
  ]).toEqual([5000, 1234, 1000, 0, 6000])
})

test('amount coupons add up, but of several discount coupons only the last one chosen counts', () => {
  const all = [coupon('A'), coupon('B'), coupon('C', { couponTypeid: 2 }), coupon('D', { couponTypeid: 2 })]
  expect(all.reduce((chosen, one) => toggled(chosen, one, all), [] as string[])).toEqual(['A', 'B', 'D'])
  expect(toggled(['A', 'B'], all[0], all)).toEqual(['B'])
})

test('a coupon with a lowest discount names goods sold below it, except gifts and unpriced goods', () => {
  const line = (barCode: string, payamount: number, more = {}) =>
    ({ skuId: 1, seq: 1, barCode, payamount, qty: 1, retailPrice: 100, saleTypeID: 4, ...more }) as CartLine
  const lines = [
    line('1', 79),
    line('2', 80),
    line('1', 70),
    line('3', 0, { saleTypeID: 2 }),
    line('4', 0, { retailPrice: 0 }),
  ]
  const strict = coupon('A', { isEnableMinDiscount: true, minDiscount: 0.8 })
  expect(VerifyCouponMinDiscount([strict, { ...strict, isNotAvailable: true }, coupon('B')], lines, 4, t)).toBe(
    '代金券A最低可用折扣为0.8，以下商品条码销售折扣低于券的最低可用折扣：1；',
  )
  expect(VerifyCouponMinDiscount([strict], [line('2', 80)], 4, t)).toBeUndefined()
})

test('points and coupons pay no more than is due, points first', () => {
  state.PaymentManagementData = [{ id: 5, payTypeid: 5 } as never]
  sale.POSMainTableData.payamount = '30.00'
  sale.integralUse = { payNum: '1500', amount: '15.00', payTypeid: 6 } as never
  sale.membershipCoupon = [coupon('A'), coupon('B')]
  expect(benefitPayments().map(({ amount, payTypeid, balanceNumber }) => [payTypeid, amount, balanceNumber])).toEqual([
    [6, 15, undefined],
    [5, 15, 'A'],
    [5, 0, 'B'],
  ])
})
