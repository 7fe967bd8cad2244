import type { Translate } from '@/api'
import { hasMemberSystem, searchMember, type CashRule, type Coupon, type Member } from '@/members'
import { toast } from '@/platform'
import { state } from '@/store'
import type { SoldOrder } from './soldOrder'

/** What a coupon of the order takes over from the member's own record of it. */
const current = ['expdAmount', 'expdQty', 'performanceFactor', 'isGift', 'giftQty', 'couponId', 'regularSaleEnabled', 'limitBuyingTimes', 'factorType', 'isEnableMinDiscount', 'minDiscount'] as const

/** Whose order it was, with what he has today. A failed question is thrown: then nothing comes back yet. */
export async function memberOfSoldOrder({ mbCardCode, billDate }: SoldOrder, t: Translate): Promise<Member | undefined> {
  if (!mbCardCode || !hasMemberSystem()) return undefined
  const member = await searchMember(mbCardCode, billDate)
  if (!member) toast(t('MemberInformationNotExist', '当前来源单的会员信息不存在！'))
  return member ?? undefined
}

/** The member joins the return, and the order's coupons are in use again, under the hold that the order had. */
export function useMemberOfOrder(sold: SoldOrder, member: Member) {
  const { exchangeRulesCode, tmpCheckCode = '' } = (sold.extInfo ?? {}) as { exchangeRulesCode?: string; tmpCheckCode?: string }
  const rules = (member.integralExchtacticCash ?? []).filter((rule) => rule.exchCashEnabled && rule.tacticCode === exchangeRulesCode)
  state.cashRuleForMember = (rules[rules.length - 1] as CashRule | undefined) ?? null
  state.respondCode = tmpCheckCode
  state.memberDetail = { ...member, backupsAvailableIntegral: member.availableIntegral ?? member.integral, expendLasttime: member.expendLasttime === '3000-12-31' ? '没有消费记录' : member.expendLasttime }
  state.membershipCoupon = ((sold.couponList ?? []) as Coupon[]).map((coupon) => {
    const own = member.coupons.find(({ couponCode }) => couponCode === coupon.couponCode)
    return own ? { ...coupon, ...Object.fromEntries(current.map((name) => [name, own[name]])) } : coupon
  })
}
