import type { Translate } from '@/api'
import { divide, multiply } from '@/common/posArithmetic'
import { couponKinds, type Coupon } from '@/members'
import { takesDiscount } from '../cart/price'
import { saleTypes, type CartLine } from '../sale/sale'
import { splitCommodityBySku } from '../cart/totals'
import { isRegular } from '../cart/benefitKinds'

/** The coupons that a sale of this type can use: goods in exchange for a coupon are a sale of their own. */
export const couponsFor = (coupons: Coupon[], salesType: number) =>
  coupons.filter((coupon) => (coupon.couponTypeid === couponKinds.exchange) === (salesType === saleTypes.forCoupon))

/** Chooses a coupon, or gives it up. Of discount and exchange coupons only one holds: the last. */
export function toggled(chosen: string[], coupon: Coupon, all: Coupon[]) {
  if (chosen.includes(coupon.couponCode)) return chosen.filter((code) => code !== coupon.couponCode)
  const isAlone = coupon.couponTypeid !== couponKinds.amount
  const others = isAlone
    ? chosen.filter((code) => all.find(({ couponCode }) => couponCode === code)?.couponTypeid !== coupon.couponTypeid)
    : chosen
  return [...others, coupon.couponCode]
}

/** A discount coupon that would make nothing cheaper, in words: it isn't used up for nothing. */
export function discountFault(coupons: Coupon[], lines: CartLine[], t: Translate) {
  const sold = lines.filter((line) => line.qty > 0 && line.payamount > 0)
  const coupon = coupons.find(({ couponTypeid }) => couponTypeid === couponKinds.discount)
  // With regular prices the promotions end that are in its way.
  return coupon && !coupons.some(isRegular) && sold.length && !sold.some(takesDiscount)
    ? t('discountBringsNothing', '{0} 不能与这些商品的活动同用，不会有优惠', coupon.couponName)
    : undefined
}

/** Names the goods that cost less than a coupon allows; nothing where all is well. `decimals` round the discount. */
export function VerifyCouponMinDiscount(coupons: Coupon[], lines: CartLine[], decimals: number, t: Translate) {
  const sold = splitCommodityBySku(lines).filter(
    (line) => line.saleTypeID !== saleTypes.gift && multiply(line.retailPrice, line.qty) !== 0,
  )
  const faults = coupons
    .filter((coupon) => coupon.isEnableMinDiscount && !coupon.isNotAvailable)
    .flatMap(({ couponName, couponCode, minDiscount }) => {
      const least = Number(minDiscount) || 1
      const below = sold.filter(
        (line) =>
          Number(divide(Number(line.payamount), multiply(line.retailPrice, line.qty)).toFixed(decimals)) < least,
      )
      const codes = [...new Set(below.map((line) => line.barCode || String(line.skuCode ?? '')))]
      return codes.length
        ? t(
            'couponMinDiscount',
            '代金券{0}最低可用折扣为{1}，以下商品条码销售折扣低于券的最低可用折扣：{2}；',
            couponName || couponCode,
            least,
            codes.join('、'),
          )
        : []
    })
  return faults.join('') || undefined
}
