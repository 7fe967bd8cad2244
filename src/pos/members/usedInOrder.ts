import { couponKinds, hasShoppingCredit, isBookedAfterwards, type Coupon } from '@/members'
import { cart } from '../sale/sale'
import { sale } from '../sale/state'
import { benefitsInUse } from '../cart/benefitKinds'
import { used } from './benefits'

const couponRow = (coupon: Coupon) => ({
  ...coupon,
  mbBrandPlatformCode: coupon.platformCode ?? '',
  crmCardCode: coupon.couponKeycode ?? '',
  tmpCheckCode: coupon.respondCode ?? '',
  couponSourceType: 1,
})

/**
 * Whether a coupon of a sold order goes on: it pays for goods once more, makes them cheaper, or gives them away. The others
 * are the customer's again.
 */
function servesAgain({ couponCode, couponTypeid, isNotAvailable }: Coupon) {
  const sold = cart().filter(({ qty }) => qty > 0)
  if (couponTypeid === couponKinds.discount)
    return !isNotAvailable && sold.some(({ sourceBillNo, couponDiscount }) => !!sourceBillNo || couponDiscount < 1)
  return (
    sold.some(({ giftCouponCode }) => giftCouponCode === couponCode) ||
    !!sale.paymentMethodUsed?.servePurpose.some(({ balanceNumber }) => balanceNumber === couponCode)
  )
}

/** What an order says of its member, and of the benefits in use. */
export function memberOfOrder() {
  const member = sale.memberDetail
  const { coupons: chosen, points, rule } = used()
  // A fan's discount coupon is no payment and in no member's list. Nothing else on the order names it.
  const outside = benefitsInUse((kind) => kind.isOutside && !kind.paidAs).map(({ benefit }) => benefit as Coupon)
  const coupons = sale.returnGoodsDatas ? chosen.filter(servesAgain) : [...chosen, ...outside]
  const { cardCode = '', platformCode = '' } = member?.thirdMemberDetail ?? {}
  return {
    header: {
      mbCardCode: member?.cardCode ?? '',
      cardId: member?.id ?? 0,
      memberName: member?.memberName ?? '',
      memberMobile: member?.mobile ?? '',
      mbBrandCode: isBookedAfterwards({ platformCode }) || hasShoppingCredit({ platformCode }) ? cardCode : '',
      couponList: coupons.map(couponRow),
    },
    extList: {
      dischargeIntegral: points,
      dischargePlatformCode: rule?.platformCode ?? '',
      exchangeRulesCode: points ? (rule?.tacticCode ?? '') : '',
    },
  }
}
