import { couponKinds, hasShoppingCredit, isBookedAfterwards, type Coupon } from '@/members'
import { cart } from '../sale/sale'
import { sale } from '../sale/state'
import { benefitsInUse } from '../cart/benefitKinds'
import { benefitPayments, used as usedOfMember } from './benefits'

const couponRow = (coupon: Coupon) => ({
  ...coupon,
  mbBrandPlatformCode: coupon.platformCode ?? '',
  crmCardCode: coupon.couponKeycode ?? '',
  tmpCheckCode: coupon.respondCode ?? '',
  couponSourceType: 1,
})

/**
 * Whether a coupon of a sold order stays in use: it pays for goods once more, makes them cheaper, or gives them away.
 * The others go back to the customer.
 */
function servesAgain({ couponCode, couponTypeid, isNotAvailable }: Coupon) {
  const linesSoldNow = cart().filter(({ qty }) => qty > 0)
  // What the customer keeps, also in another size, costs what it did with the coupon.
  const isKept = linesSoldNow.some(({ sourceBillNo, takesOver }) => !!sourceBillNo || takesOver)
  if (couponTypeid === couponKinds.exchange) return isKept
  if (couponTypeid === couponKinds.discount)
    return !isNotAvailable && (isKept || linesSoldNow.some(({ couponDiscount }) => couponDiscount < 1))
  return (
    linesSoldNow.some(({ giftCouponCode }) => giftCouponCode === couponCode) ||
    !!sale.paymentMethodUsed?.servePurpose.some(({ balanceNumber }) => balanceNumber === couponCode)
  )
}

/**
 * Fans' coupons and the mall's vouchers, which are in no member's list. Those that have paid must be on the order,
 * because a return needs them.
 */
function outsideCoupons() {
  const payments = benefitPayments()
  const hasPaid = (code: string) => payments.some(({ balanceNumber, amount }) => balanceNumber === code && amount > 0)
  return benefitsInUse((kind) => kind.isOutside)
    .filter(({ kind, benefit }) => !kind.paidAs || !!sale.returnGoodsDatas || hasPaid(benefit.couponCode))
    .map(({ benefit }) => benefit as Coupon)
}

/** The fields of an order for its member and the benefits in use. */
export function memberFields() {
  const member = sale.memberDetail
  const { coupons: chosen, points, rule } = usedOfMember()
  const used = [...chosen, ...outsideCoupons()]
  const coupons = sale.returnGoodsDatas ? used.filter(servesAgain) : used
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
