import type { Translate } from '@/api'
import { add, divide, multiply } from '@/common/posArithmetic'
import { couponKinds, type Coupon } from '@/members'
import { roundLineAmount, roundOrderAmount, takesDiscount } from '../cart/price'
import { MemberPositivePriceCoupons } from '../cart/regularPrice'
import { cart, saleTypes, type CartLine } from '../sale/sale'
import { splitCommodityBySku } from '../cart/totals'
import { needsRegularPrice } from '../cart/benefitKinds'

/** The coupons that a sale of this type can use. Exchange coupons need a sale of a separate type. */
export const couponsFor = (coupons: Coupon[], salesType: number) =>
  coupons.filter((coupon) => (coupon.couponTypeid === couponKinds.exchange) === (salesType === saleTypes.forCoupon))

/** Selects or deselects a coupon. Of discount coupons, and of exchange coupons, only the last one chosen stays selected. */
export function toggled(chosenCodes: string[], coupon: Coupon, allCoupons: Coupon[]) {
  if (chosenCodes.includes(coupon.couponCode)) return chosenCodes.filter((code) => code !== coupon.couponCode)
  const isAlone = coupon.couponTypeid !== couponKinds.amount
  const otherCodes = isAlone
    ? chosenCodes.filter(
        (code) => allCoupons.find(({ couponCode }) => couponCode === code)?.couponTypeid !== coupon.couponTypeid,
      )
    : chosenCodes
  return [...otherCodes, coupon.couponCode]
}

/** A message if a discount coupon would make nothing cheaper, so that it isn't used up for nothing. */
export function discountFault(coupons: Coupon[], lines: CartLine[], t: Translate) {
  const soldLines = lines.filter((line) => line.qty > 0 && line.payamount > 0)
  const coupon = coupons.find(({ couponTypeid }) => couponTypeid === couponKinds.discount)
  // Regular prices end the promotions that block this coupon.
  return coupon && !coupons.some(needsRegularPrice) && soldLines.length && !soldLines.some(takesDiscount)
    ? t('discountBringsNothing', '{0} 不能与这些商品的活动同用，不会有优惠', coupon.couponName)
    : undefined
}

type Terms = Partial<Pick<Coupon, 'expdImited' | 'expdAmount' | 'expdQty'>>

/** What must be sold to use a coupon: goods for a minimum amount, or without one a minimum number of pieces. */
function termsOf({ expdImited, expdAmount, expdQty }: Terms) {
  if (!Number(expdImited ?? 1)) return { sum: 0, pieces: 0 }
  const sum = Number(expdAmount) || 0
  return { sum, pieces: sum ? 0 : Number(expdQty) || 0 }
}
/** Whether goods for this sum, and so many of them, meet the terms of a coupon. */
export const meetsTerms = (coupon: Terms, sum: number, pieces: number) =>
  termsOf(coupon).sum <= sum && termsOf(coupon).pieces <= pieces

const isPaidFor = ({ qty, payamount, exchangeNotSatisfied }: CartLine) =>
  qty > 0 && payamount > 0 && !exchangeNotSatisfied
export const piecesPaidFor = (lines: CartLine[]) =>
  splitCommodityBySku(lines)
    .filter(isPaidFor)
    .reduce((sum, { qty }) => add(sum, qty), 0)

/** What a line costs without the coupon that takes a part off its price. */
const withoutCoupon = (line: CartLine) =>
  takesDiscount(line)
    ? roundLineAmount(divide(add(line.payamount, line.roundAmount || 0), line.couponDiscount || 1))
    : line.payamount

/**
 * The coupon terms that the cart doesn't meet, as a message. Prices count before coupons take anything off, otherwise two
 * coupons could block each other. The terms are checked again when the sale is settled.
 */
export function termsFault(coupons: (Terms & Pick<Coupon, 'couponName' | 'regularSaleEnabled'>)[], t: Translate) {
  // Some members choose their coupons before any goods are there. And with some coupons the goods will cost more.
  const isTooEarly = !cart().length || (coupons.some(needsRegularPrice) && !MemberPositivePriceCoupons())
  if (isTooEarly) return undefined
  const sum = roundOrderAmount(
    cart()
      .filter(isPaidFor)
      .reduce((all, line) => add(all, withoutCoupon(line)), 0),
  )
  const unmet = coupons.find((coupon) => !meetsTerms(coupon, Number(sum), piecesPaidFor(cart())))
  if (!unmet) return undefined
  const { sum: least, pieces } = termsOf(unmet)
  return least
    ? t('couponFromSum', '{0}：满 {1} 元可用', unmet.couponName, least)
    : t('couponFromPieces', '{0}：满 {1} 件可用', unmet.couponName, pieces)
}

/** Names the goods that cost less than a coupon allows; nothing where all is well. `decimals` round the discount. */
export function VerifyCouponMinDiscount(coupons: Coupon[], lines: CartLine[], decimals: number, t: Translate) {
  const pricedLines = splitCommodityBySku(lines).filter(
    (line) => line.saleTypeID !== saleTypes.gift && multiply(line.retailPrice, line.qty) !== 0,
  )
  const faults = coupons
    .filter((coupon) => coupon.isEnableMinDiscount && !coupon.isNotAvailable)
    .flatMap(({ couponName, couponCode, minDiscount }) => {
      const least = Number(minDiscount) || 1
      const linesBelow = pricedLines.filter(
        (line) =>
          Number(divide(Number(line.payamount), multiply(line.retailPrice, line.qty)).toFixed(decimals)) < least,
      )
      const codes = [...new Set(linesBelow.map((line) => line.barCode || String(line.skuCode ?? '')))]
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
