import { releaseIntegralOccupyChange } from '@/members'
import { posSale, setData, state } from '@/store'

/** What a member uses in this sale. */
const benefits = ['respondCode', 'integralUse', 'cashRuleForMember', 'membershipCoupon', 'memberDiscountCoupon', 'fanDiscountCoupon', 'fanOrMembersExchangeCoupon', 'fanCoupons', 'marketCoupon'] as const

/** Frees points and coupons for whoever wants them next. Nobody waits for it: what isn't freed ends by itself. */
export function releaseBenefits() {
  const { respondCode, memberDetail } = state
  if (respondCode) releaseIntegralOccupyChange('two', String(memberDetail?.cardCode ?? ''), respondCode).catch((error) => console.warn('hold not released', error))
  const fresh = posSale() as Record<string, unknown>
  for (const key of benefits) setData({ key: key as string, value: fresh[key] })
}
