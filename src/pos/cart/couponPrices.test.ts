import { beforeEach, expect, test } from 'vitest'
import { openDialogs } from '@/platform/feedback/dialogs'
import { state } from '@/store'
import { playBackEnd } from '../../../tests/support/backEnd'
import { newSale, sale } from '../sale/state'
import { calculation, changeCart, collectionData } from './cart'
import { usual } from '../sale/lineDefaults'
import { pendingGiftCoupons } from '../coupons/giftCoupons'
import { dropBenefits } from '../members/applyBenefits'
import { followGiftCards, offerFreedBenefits, sellAtRegularPrice } from '../payment/balances'
import { cart, type CartLine } from '../sale/sale'

const line = (more: Partial<CartLine>) =>
  ({ ...usual, seq: 1, skuId: 1, retailPrice: 79.9, qty: 2, saleTypeID: 4, ...more }) as CartLine
const totals = () => cart().map(({ payamount, activiteId, saleTypeID }) => [payamount, activiteId, saleTypeID])
beforeEach(
  () =>
    void [
      Object.assign(sale, newSale()),
      Object.assign(state, { organizationParameter: {}, parameterPreservation: { SD0028: { paraValue: '2' } } }),
    ],
)

test('a coupon for regular prices suspends promotions and other discounts until it is removed', () => {
  changeCart(() => [
    line({ activiteId: 7, matchRule: true, discount: 0.62, payamount: 99.08 }),
    line({ seq: 2, qty: 1, saleTypeID: 2, activiteId: 8, matchRule: true }),
    line({ seq: 3, qty: 1, typedPrice: 50, isUpdatePrice: true }),
    line({ seq: 4, qty: -1, sourceBillNo: 'S1', payamount: -60, activiteId: 7, matchRule: true }),
  ])
  sale.membershipCoupon = [{ couponCode: 'Z', regularSaleEnabled: true }] as never
  calculation()
  expect(totals()).toEqual([
    [159.8, 0, 4],
    [79.9, 0, 4],
    [79.9, 0, 4],
    [-60, 7, 4],
  ])
  sale.membershipCoupon = []
  calculation()
  // The promotions are back. The prices that they give come with the back end's next answer.
  expect(totals()).toEqual([
    [159.8, 7, 4],
    [79.9, 8, 2],
    // A typed price is back at once.
    [50, 0, 4],
    [-60, 7, 4],
  ])
  expect(cart()[0].matchRule).toBe(false)
})

test('goods cost the price of an exchange coupon only as long as the coupon is used', () => {
  Object.assign(sale, { currentSalesType: 110, fanOrMembersExchangeCoupon: { couponCode: 'D' } })
  changeCart(() => [line({ qty: 1, retailPrice: 129, saleTypeID: 110, typedPrice: 9.9 })])
  calculation()
  expect(totals()).toEqual([[9.9, 0, 110]])
  Object.assign(sale, { currentSalesType: 4, fanOrMembersExchangeCoupon: null })
  calculation()
  expect(totals()).toEqual([[129, 0, 4]])
})

const coupon = { couponCode: 'G', isGift: true, giftQty: 2 }
function give() {
  Object.assign(sale, { memberDetail: { cardCode: 'VIP1' }, membershipCoupon: [{ ...coupon, couponTypeid: 1 }] })
  collectionData(line({}))
  collectionData(line({ qty: 1, saleTypeID: 2, giftCouponCode: 'G', productName: '水杯' }))
}
const gift = [0, 0, 2]
const shirts = [159.8, 0, 4]

test('a gift is free and counts for its coupon, and must be taken back when the coupon is dropped', () => {
  give()
  expect([totals(), pendingGiftCoupons()]).toEqual([[shirts, gift], [{ coupon: sale.membershipCoupon[0], left: 1 }]])
  dropBenefits()
  expect(totals()).toEqual([shirts])
  expect(openDialogs.pop()?.content).toContain('请收回赠品：水杯 × 1')
})

test.each([
  ['free again with its coupon, once the card is taken back', true, gift],
  ['still sold when the customer keeps the coupon', false, [79.9, 0, 4]],
])('a gift costs its price while a gift card replaces its coupon, and is %s', async (_case, usesAgain, then) => {
  playBackEnd({})
  give()
  sellAtRegularPrice({ giftCardCode: 'L1' } as never)
  expect(totals()).toEqual([shirts, [79.9, 0, 4]])
  followGiftCards()
  expect(totals()).toEqual([shirts, [79.9, 0, 4]])
  const offered = offerFreedBenefits((_key, text) => text)
  openDialogs[0].answer(usesAgain)
  await offered
  expect([totals(), openDialogs]).toEqual([[shirts, then], []])
})
