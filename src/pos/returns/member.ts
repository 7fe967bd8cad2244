import { serverTime, pick } from '@/common'
import type { Translate } from '@/api'
import { isRefusal } from '@/changes'
import {
  couponKinds,
  hasMemberSystem,
  isReservedApart,
  SearchCollarCardByCode,
  searchMember,
  type Coupon,
  type Member,
} from '@/members'
import { toast } from '@/platform'
import { DigitalTypeParameters } from '../counter/parameters'
import { useTillTexts } from '../counter/texts'
import { paymentKinds } from '../sale/payment'
import { sale } from '../sale/state'
import type { SoldOrder } from './soldOrder'

/** Fields of an order's coupon that come from the member's own record of it. */
const currentFields = [
  'expdImited',
  'expdAmount',
  'expdQty',
  'performanceFactor',
  'isGift',
  'giftQty',
  'couponId',
  'regularSaleEnabled',
  'limitBuyingTimes',
  'factorType',
  'isEnableMinDiscount',
  'minDiscount',
] as const

/** What the member's own record says where the order leaves it out: what kind of coupon it is, and what it is worth. */
const fallbackFields = ['couponTypeid', 'denomination', 'discount', 'couponName'] as const

/** A coupon as its order describes it. */
export interface UsedCoupon extends Coupon {
  mbBrandPlatformCode?: string
  crmCardCode?: string
  tmpCheckCode?: string
  couponSourceType?: number
}
/** Orders have a separate field for the brand that keeps a coupon. */
const couponsOf = ({ couponList }: SoldOrder) =>
  ((couponList ?? []) as UsedCoupon[]).map((coupon) => ({
    ...coupon,
    platformCode: coupon.platformCode || coupon.mbBrandPlatformCode,
  }))

/**
 * Some brands keep their coupons themselves: they are asked for the last one that an order names. For a sold order they need
 * the customer's card.
 */
export async function brandCoupon(coupons: UsedCoupon[], soldOrder?: SoldOrder) {
  const [usedCoupon] = coupons
    .filter(({ mbBrandPlatformCode }) => isReservedApart({ platformCode: mbBrandPlatformCode }))
    .reverse()
  if (!usedCoupon) return []
  const { couponCode, crmCardCode = '', tmpCheckCode = '' } = usedCoupon
  const [foundCoupon] = await SearchCollarCardByCode(
    [couponCode],
    serverTime(),
    soldOrder?.mbCardCode ?? '',
    [],
    false,
    !!soldOrder,
    [{ couponCode, couponKeycode: crmCardCode, guid: tmpCheckCode }],
  )
  return foundCoupon
    ? [
        {
          ...foundCoupon,
          couponTypeid: foundCoupon.couponTypeId,
          isOccupied: 0,
          platformCode: foundCoupon.platformCode || usedCoupon.mbBrandPlatformCode,
        },
      ]
    : []
}

/**
 * The member who bought the order, with today's coupons and points. Throws if a request gets no answer, so that the return
 * doesn't begin.
 */
export async function memberOfSoldOrder(soldOrder: SoldOrder, t: Translate): Promise<Member | undefined> {
  const { mbCardCode, billDate } = soldOrder
  if (!mbCardCode || !hasMemberSystem()) return undefined
  const [member, brandCoupons] = await Promise.all([
    searchMember(mbCardCode, billDate).catch((error) => {
      // The card may no longer exist, but the goods can be returned even so.
      if (!isRefusal(error)) throw error
      toast((error as Error).message)
    }),
    brandCoupon(couponsOf(soldOrder), soldOrder),
  ])
  if (member === null) toast(t('MemberInformationNotExist', '当前来源单的会员信息不存在！'))
  const outside = member?.thirdMemberDetail
  return member
    ? {
        ...member,
        thirdMemberDetail: outside && { ...outside, coupons: [...(outside.coupons ?? []), ...brandCoupons] },
      }
    : undefined
}

/** Adds the member to the return. The order's coupons are in use again, under the reservation code that the order had. */
export function takeMemberOfOrder(soldOrder: SoldOrder, member: Member) {
  const { exchangeRulesCode, tmpCheckCode = '' } = (soldOrder.extInfo ?? {}) as {
    exchangeRulesCode?: string
    tmpCheckCode?: string
  }
  const rules = (member.integralExchtacticCash ?? []).filter(
    (rule) => rule.exchCashEnabled && rule.tacticCode === exchangeRulesCode,
  )
  sale.cashRuleForMember = rules[rules.length - 1] ?? null
  sale.respondCode = tmpCheckCode
  sale.memberDetail = {
    ...member,
    backupsAvailableIntegral: member.availableIntegral ?? member.integral,
    expendLasttime:
      member.expendLasttime === '3000-12-31'
        ? useTillTexts()('NoConsumptionRecord', '没有消费记录')
        : member.expendLasttime,
  }
  takeCouponsOfOrder(soldOrder, member)
}

/** Applies the order's coupons to the goods that the customer keeps, including coupons that belong to no member. */
export function takeCouponsOfOrder(soldOrder: SoldOrder, member?: Member) {
  const memberCoupons = [...(member?.coupons ?? []), ...(member?.thirdMemberDetail?.coupons ?? [])]
  useAgain(
    couponsOf(soldOrder).map((coupon) => {
      const memberCoupon = memberCoupons.find(({ couponCode }) => couponCode === coupon.couponCode)
      const missingFields = fallbackFields.filter((name) => coupon[name] == null)
      return memberCoupon
        ? { ...coupon, ...pick(memberCoupon, missingFields), ...pick(memberCoupon, currentFields) }
        : coupon
    }),
    soldOrder,
  )
}

/**
 * Puts each coupon back where it was in use. One that has paid is recognised by its payment. Of discount and exchange
 * coupons, only one each can be used.
 */
function useAgain(coupons: UsedCoupon[], { payList }: SoldOrder) {
  const paymentOf = ({ couponCode }: Coupon) => payList.find(({ balanceNumber }) => balanceNumber === couponCode)
  const paidAs = (coupon: Coupon) => paymentOf(coupon)?.payTypeId ?? paymentKinds.memberCoupon
  // Where coupons pay only once, those that have paid don't count for the new goods.
  const mayPayAgain = DigitalTypeParameters('SD0045') === 1
  const usableCoupons = coupons
    .filter((coupon) => mayPayAgain || !paymentOf(coupon))
    // The reservations of these coupons have ended with their order.
    .map((coupon): UsedCoupon => ({ ...coupon, respondCode: '' }))
  const memberCoupons = usableCoupons.filter((coupon) => paidAs(coupon) === paymentKinds.memberCoupon)
  const lastOfKind = (kind: number) => memberCoupons.findLast(({ couponTypeid }) => couponTypeid === kind) ?? null
  Object.assign(sale, {
    membershipCoupon: memberCoupons.filter(
      ({ couponTypeid }) => couponTypeid !== couponKinds.discount && couponTypeid !== couponKinds.exchange,
    ),
    memberDiscountCoupon: lastOfKind(couponKinds.discount),
    fanOrMembersExchangeCoupon: lastOfKind(couponKinds.exchange),
    fanCoupons: usableCoupons.filter((coupon) => paidAs(coupon) === paymentKinds.fanCoupon),
    marketCoupon: usableCoupons.filter((coupon) => paidAs(coupon) === paymentKinds.mallVoucher),
  })
}
