import { beforeEach, expect, test } from 'vitest'
import { state } from '@/store'
import { calculation, changeCart } from './cart'
import { usual } from '../sale/lineDefaults'
import { sellAtRegularPrice } from '../payment/balances'
import { withPromotionPrices, type Returned } from '../promotions/withPromotionPrices'
import { cart, type CartLine } from '../sale/sale'
import { newSale, sale } from '../sale/state'
import { discountFault } from '../coupons/coupons'
import { returnmallVoucher, payWithFanCoupon } from '../coupons/outsideCoupons'

const t = (_key: string, text: string, ...values: unknown[]) =>
  text.replace(/\{(\d)\}/g, (_gap, at) => String(values[Number(at)]))
const promotion = { activiteId: 7, matchRule: true }
const line = (more: Partial<CartLine>) =>
  ({ ...usual, seq: 1, skuId: 1, retailPrice: 100, qty: 1, saleTypeID: 4, discount: 0.95, ...more }) as CartLine
const coupon = (couponCode: string, more = {}) =>
  ({ couponCode, couponName: couponCode, denomination: 20, ...more }) as never
const regular = { regularSaleEnabled: true }
/** `denomination` is the part of the price that is left. Some systems also send it as `discount`. */
const ninety = { couponTypeid: 2, couponTypeId: 2, denomination: 0.9 }

/** A piece in a promotion at 80 with its free gift, and a mall voucher and a member's coupon that pay already. */
beforeEach(() => {
  Object.assign(sale, newSale())
  Object.assign(state, { organizationParameter: {}, parameterPreservation: { SD0028: { paraValue: '2' } } })
  changeCart(() => [
    line({ ...promotion, payamount: 80, backupsDiscount: 0.95 }),
    line({ ...promotion, seq: 2, saleTypeID: 2, presentFromSeq: 1, payamount: 0, retailPrice: 10 }),
  ])
  sale.membershipCoupon = [coupon('own')]
  sale.marketCoupon = [coupon('mall')]
})
const prices = () => cart().map(({ payamount }) => payamount)
const paying = () => [...sale.membershipCoupon, ...sale.marketCoupon].map(({ couponCode }) => couponCode)

test.each<[string, () => unknown, number[], string[]]>([
  [
    "a member's amount coupon has gifts paid",
    () => ((sale.membershipCoupon = [coupon('own', regular)]), calculation()),
    [95, 10],
    ['own', 'mall'],
  ],
  [
    'a discount coupon counts from the regular price',
    () => ((sale.memberDiscountCoupon = coupon('ten', { ...ninety, ...regular })), calculation()),
    [85.5, 9],
    ['own', 'mall'],
  ],
  [
    "a fan's coupon leaves the gifts",
    () => payWithFanCoupon(coupon('fan', { couponTypeId: 1, ...regular }), t),
    [95, 0],
    ['own', 'mall'],
  ],
  [
    "a fan's discount coupon does so too",
    () => payWithFanCoupon(coupon('fan', { ...ninety, ...regular }), t),
    [85.5, 0],
    ['own', 'mall'],
  ],
  [
    "a mall voucher gives back the member's coupons, and no other voucher",
    () => returnmallVoucher([...sale.marketCoupon, coupon('mall2', regular)]),
    [95, 10],
    ['mall', 'mall2'],
  ],
  [
    'a gift card does so too, and ends all discounts',
    () => sellAtRegularPrice({ giftCardCode: 'card' } as never),
    [100, 10],
    ['mall'],
  ],
])('a coupon, voucher or card that requires regular prices: %s', async (_case, use, amounts, codes) => {
  await use()
  expect([prices(), paying()]).toEqual([amounts, codes])
})

test('a discount coupon applies on top of promotions that allow it, and is refused beside others', () => {
  sale.memberDiscountCoupon = coupon('ten', ninety)
  calculation()
  const [shirt] = cart()
  const priced = (isDiscountCoupon: boolean) =>
    withPromotionPrices([{ ...shirt, payamount: 80, isDiscountCoupon } as Returned], [shirt])
  const ten = [coupon('ten', ninety)]
  expect([priced(true)[0].payamount, discountFault(ten, priced(true), t)]).toEqual([72, undefined])
  expect([priced(false)[0].payamount, discountFault(ten, priced(false), t)]).toEqual([
    80,
    'ten 不能与这些商品的活动同用，不会有优惠',
  ])
  expect(discountFault([coupon('ten', { ...ninety, ...regular })], priced(false), t)).toBeUndefined()
})
