import { hasShoppingCredit, isBookedAfterwards, type Coupon, type Member } from '@/members'
import { sale } from '../sale/state'
import { used } from './benefits'

const couponRow = (coupon: Coupon) => ({
  ...coupon,
  mbBrandPlatformCode: coupon.platformCode ?? '',
  crmCardCode: coupon.couponKeycode ?? '',
  tmpCheckCode: coupon.respondCode ?? '',
  couponSourceType: 1,
})

/** What an order says of its member, and of what he has used. */
export function memberOfOrder() {
  const member = sale.memberDetail as Member | null
  const { coupons: chosen, points, rule } = used()
  // Of a sold order's coupons only those go on that pay for goods once more.
  const serving = (sale.paymentMethodUsed as { servePurpose?: { balanceNumber?: string }[] } | null)?.servePurpose ?? []
  const coupons = sale.returnGoodsDatas
    ? chosen.filter(({ couponCode }) => serving.some(({ balanceNumber }) => balanceNumber === couponCode))
    : chosen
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
