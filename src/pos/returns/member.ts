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
const current = [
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
const ofRecord = ['couponTypeid', 'denomination', 'discount', 'couponName'] as const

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
export async function brandCoupon(coupons: UsedCoupon[], sold?: SoldOrder) {
  const [used] = coupons
    .filter(({ mbBrandPlatformCode }) => isReservedApart({ platformCode: mbBrandPlatformCode }))
    .reverse()
  if (!used) return []
  const { couponCode, crmCardCode = '', tmpCheckCode = '' } = used
  const [found] = await SearchCollarCardByCode([couponCode], serverTime(), sold?.mbCardCode ?? '', [], false, !!sold, [
    { couponCode, couponKeycode: crmCardCode, guid: tmpCheckCode },
  ])
  return found
    ? [
        {
          ...found,
          couponTypeid: found.couponTypeId,
          isOccupied: 0,
          platformCode: found.platformCode || used.mbBrandPlatformCode,
        },
      ]
    : []
}

/**
 * The member who bought the order, with today's coupons and points. Throws if a request gets no answer, so that the return
 * doesn't begin.
 */
export async function memberOfSoldOrder(sold: SoldOrder, t: Translate): Promise<Member | undefined> {
  const { mbCardCode, billDate } = sold
  if (!mbCardCode || !hasMemberSystem()) return undefined
  const [member, ofBrand] = await Promise.all([
    searchMember(mbCardCode, billDate).catch((error) => {
      // The card may no longer exist, but the goods can be returned even so.
      if (!isRefusal(error)) throw error
      toast((error as Error).message)
    }),
    brandCoupon(couponsOf(sold), sold),
  ])
  if (member === null) toast(t('MemberInformationNotExist', '当前来源单的会员信息不存在！'))
  const outside = member?.thirdMemberDetail
  return member
    ? { ...member, thirdMemberDetail: outside && { ...outside, coupons: [...(outside.coupons ?? []), ...ofBrand] } }
    : undefined
}

/** Adds the member to the return. The order's coupons are in use again, under the reservation code that the order had. */
export function takeMemberOfOrder(sold: SoldOrder, member: Member) {
  const { exchangeRulesCode, tmpCheckCode = '' } = (sold.extInfo ?? {}) as {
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
  takeCouponsOfOrder(sold, member)
}

/** Applies the order's coupons to the goods that the customer keeps, including coupons that belong to no member. */
export function takeCouponsOfOrder(sold: SoldOrder, member?: Member) {
  const known = [...(member?.coupons ?? []), ...(member?.thirdMemberDetail?.coupons ?? [])]
  useAgain(
    couponsOf(sold).map((coupon) => {
      const own = known.find(({ couponCode }) => couponCode === coupon.couponCode)
      const left = ofRecord.filter((name) => coupon[name] == null)
      return own ? { ...coupon, ...pick(own, left), ...pick(own, current) } : coupon
    }),
    sold,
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
  const all = coupons
    .filter((coupon) => mayPayAgain || !paymentOf(coupon))
    // The reservations of these coupons have ended with their order.
    .map((coupon): UsedCoupon => ({ ...coupon, respondCode: '' }))
  const own = all.filter((coupon) => paidAs(coupon) === paymentKinds.memberCoupon)
  const last = (kind: number) => own.findLast(({ couponTypeid }) => couponTypeid === kind) ?? null
  Object.assign(sale, {
    membershipCoupon: own.filter(
      ({ couponTypeid }) => couponTypeid !== couponKinds.discount && couponTypeid !== couponKinds.exchange,
    ),
    memberDiscountCoupon: last(couponKinds.discount),
    fanOrMembersExchangeCoupon: last(couponKinds.exchange),
    fanCoupons: all.filter((coupon) => paidAs(coupon) === paymentKinds.fanCoupon),
    marketCoupon: all.filter((coupon) => paidAs(coupon) === paymentKinds.mallVoucher),
  })
}
