import {
  couponKinds,
  isCheckedOutside,
  SearchExchangeCouponCodeDetail,
  SearchSkuOfExchangeCoupon,
  type Coupon,
  type Member,
} from '@/members'
import { rowWith, type Translate } from '@/api'
import { thousandFilter } from '@/common'
import { dialogs } from '@/platform'
import { sale } from '../sale/state'
import { changeCart } from '../cart/cart'
import { releaseBenefits, reserveBenefits, writeBenefits } from '../members/benefits'
import { returnAssociateCardMember, searchMemberInfo } from '../members/member'
import { cart, order, saleTypes } from '../sale/sale'

/** The exchange coupon that this sale's goods are given for. One of a returned order doesn't count here. */
export const exchangeCoupon = () =>
  sale.currentSalesType === saleTypes.forCoupon ? sale.fanOrMembersExchangeCoupon : null

/**
 * Whether this coupon may replace another one. The first one's goods are removed, and would be on no bill if the customer
 * took them along.
 */
export async function agreesToNewCoupon(code: string, t: Translate) {
  const before = exchangeCoupon()
  return (
    !before ||
    before.couponCode === code ||
    !cart().length ||
    dialogs.destroy(
      t('newCouponClears', '换券会清空这 {0} 件。多张券请分开结算。', thousandFilter(order().qty)),
      t('changeCoupon', '换券'),
    )
  )
}

/** Starts the sale anew, as it may hold only goods that its coupon is for. */
function beginWith(coupon: Coupon) {
  changeCart(() => [])
  sale.fanOrMembersExchangeCoupon = coupon
}

/** Uses one of the member's own coupons, which is reserved first. */
async function returnmemberCode(coupon: Coupon) {
  const selection = { coupons: [coupon], points: 0, rule: null }
  const respondCode = await reserveBenefits(selection)
  writeBenefits(selection, respondCode)
  beginWith({ ...coupon, respondCode })
}

const ownOf = (member: Member | null, code: string) =>
  member?.coupons.find((coupon) => coupon.couponCode === code && coupon.couponTypeid === couponKinds.exchange)

/** Uses an exchange coupon for this sale, by its code. Returns why it can't, or nothing. */
export async function enterExchange(code: string, t: Translate): Promise<string | undefined> {
  if (exchangeCoupon()?.couponCode === code) return undefined
  const member = sale.memberDetail
  const own = ownOf(member, code)
  if (own) return void ((await agreesToNewCoupon(code, t)) && (await returnmemberCode(own)))
  const found = await SearchExchangeCouponCodeDetail(code, member?.cardCode ?? '')
  // Only exchange coupons were asked for: an answer needn't name their type.
  const coupon = found && { ...found, couponTypeid: found.couponTypeId ?? couponKinds.exchange }
  if (coupon?.couponTypeid !== couponKinds.exchange) return t('noExchangeCoupon', '{0} 不是兑换券', code)
  const { cardCode, memberCode, platformCode } = coupon
  const isOthers = platformCode
    ? !!member?.thirdMemberDetail && member.thirdMemberDetail.cardCode !== memberCode
    : !!member && member.cardCode !== cardCode
  if (cardCode && isOthers) return t('InconsistentCardVoucher', '卡券绑定会员卡号与当前会员卡号不一致')
  if (exchangeCoupon()?.couponCode === coupon.couponCode) return undefined
  if (!(await agreesToNewCoupon(coupon.couponCode, t))) return undefined
  if (!cardCode) {
    // The order would use up whatever is still reserved for an earlier one.
    releaseBenefits()
    return void beginWith(coupon)
  }
  // The coupon belongs to a member, who becomes the customer.
  const owner = member ?? (await searchMemberInfo(cardCode))
  if (!owner) return t('memberUnknown', '没有找到该会员')
  if (!member) await returnAssociateCardMember(owner)
  return void (await returnmemberCode(ownOf(owner, code) ?? coupon))
}

/**
 * The extra amount for a piece with this sale's exchange coupon: null for goods that the coupon isn't for, undefined in other
 * sales.
 */
export async function exchangeTerms(
  skuId: number,
  barcode: string,
): Promise<{ extraAmount: number } | null | undefined> {
  const coupon = exchangeCoupon()
  if (!coupon) return undefined
  const answer = await SearchSkuOfExchangeCoupon({
    groupCode: '',
    ouCode: '',
    shopCode: '',
    memberCardOrMobile: sale.memberDetail?.cardCode ?? '',
    couponCode: coupon.couponCode,
    couponTypeId: 3,
    productName: '',
    barcode,
    brandIdList: [],
    propertyList: [],
    categoryIdList: [],
    specList: [],
    skipCount: 0,
    maxResultCount: 10,
    couponKeycode: isCheckedOutside(coupon) ? coupon.couponKeycode : null,
  })
  const goods = rowWith(answer, 'skuId', skuId)
  return goods ? { extraAmount: Number(goods.extraAmount) || 0 } : null
}
