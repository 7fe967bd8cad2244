import type { Translate } from '@/api'
import { patch } from '@/common'
import { couponKinds, type Coupon, type Member } from '@/members'
import { isLocked } from '../sale/checkout'
import { sale } from '../sale/state'
import { calculation, changeCart } from '../cart/cart'
import { ParameterHandle } from '../counter/parameters'
import { useTillTexts } from '../counter/texts'
import { cart, methods, salesWith, saleTypes } from '../sale/sale'
import { regularPriceRules } from '../cart/benefitKinds'
import { reserveBenefits, hasBenefits, releaseBenefits, used, writeBenefits, type Selection } from './benefits'

const pays = (kind: number) => methods().some(({ payTypeid }) => payTypeid === kind)
export const couponsPay = () => pays(5)

/** Why no coupon can pay, or nothing. */
export const couponsRefusal = (t: Translate) =>
  couponsPay() ? undefined : t('CouponNotAvailable1', '收款方式不存在卡券类型，优惠券不可用')

/** Why this member's points can't pay, or nothing. */
export function pointsRefusal({ integralExchtacticCash }: Member, t: Translate) {
  if (!ParameterHandle('SD0029')) return t('PointDeductionNotSupported', '暂不支持积分抵现')
  if (!integralExchtacticCash?.some((rule) => rule.exchCashEnabled)) return t('noCashRule', '没有可用的积分抵现规则')
  return pays(6) ? undefined : t('pointsAreNotAvailable1', '收款方式不存在积分类型，积分不可用')
}

/** Why this sale can't use any of the member's benefits, or nothing if it can. */
export function benefitsRefusal(t: Translate) {
  const member = sale.memberDetail
  if (!member || salesWith.noBenefits.includes(sale.currentSalesType))
    return t('MemberDiscountsNotAvailable', '会员优惠不可用')
  return couponsPay() || (member.integral && !pointsRefusal(member, t))
    ? undefined
    : t('MemberDiscountsNotAvailable', '会员优惠不可用')
}

/** Why the member's benefits can't be changed now, or nothing. */
export const benefitsFault = (t: Translate) =>
  isLocked() ? t('orderStillOpen', '上一单的结果还没有确认，请先完成收款') : benefitsRefusal(t)

/**
 * Reserves points and coupons for the member, and then prices the cart with them. Nothing changes until they are
 * reserved.
 */
export async function applyBenefits(
  selection: Selection,
  couponLists: { coupons: Coupon[]; brandCoupons: Coupon[] },
  t: Translate,
) {
  const respondCode = await reserveBenefits(selection)
  const { thirdMemberDetail, ...member } = sale.memberDetail!
  sale.memberDetail = {
    ...member,
    coupons: couponLists.coupons,
    thirdMemberDetail: thirdMemberDetail && { ...thirdMemberDetail, coupons: couponLists.brandCoupons },
  }
  const codeBefore = sale.fanOrMembersExchangeCoupon?.couponCode
  writeBenefits(selection, respondCode, t)
  // Another exchange coupon stands for other goods, so the cart is emptied.
  const { couponCode } = sale.fanOrMembersExchangeCoupon ?? {}
  if (couponCode && couponCode !== codeBefore) changeCart(() => [])
  calculation()
}

/**
 * Updates prices to the benefits in use. Benefits that regular prices rule out go back to the member, and are
 * remembered until those prices end. Goods given for a coupon become ordinary ones.
 */
export function followRegularPrices() {
  if (!regularPriceRules().releases) return calculation()
  const { coupons, ...points } = used()
  const selection = { ...points, coupons: coupons.filter(({ couponTypeid }) => couponTypeid !== couponKinds.exchange) }
  if (hasBenefits(selection)) sale.freedBenefits = selection
  dropBenefits()
}

/** Turns a sale of goods for a coupon into an ordinary one, once the coupon isn't used. */
export function endExchange() {
  if (sale.currentSalesType === saleTypes.forCoupon && cart().length)
    patch(sale, {
      currentSalesType: saleTypes.normal,
      currentSalesTypeName: useTillTexts()('NormalSales', '正常销售'),
    })
}

/** Takes points and coupons out of the sale: the customer keeps them. */
export function dropBenefits() {
  releaseBenefits()
  endExchange()
  calculation()
}
