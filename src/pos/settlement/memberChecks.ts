import type { Translate } from '@/api'
import { FMONEY, patch, serverTime } from '@/common'
import { add, divide, subtract, multiply } from '@/common/posArithmetic'
import {
  certificationCoupon,
  ExchangeCouponUsedCheck,
  GetCouponEffByCode,
  isCheckedOutside,
  isReservedApart,
  ProductUsedCheckBool,
  SearchIntegralAndCouponReleaseLogByGuId,
  type Coupon,
  type CouponCheck,
} from '@/members'
import { toast } from '@/platform'
import { calculation } from '../cart/cart'
import { benefitsInUse } from '../cart/benefitKinds'
import { discountFault, termsFault } from '../coupons/coupons'
import { roundHalfUp } from '../members/points'
import { sale } from '../sale/state'
import { DigitalTypeParameters, ISDATEBETWEEN } from '../counter/parameters'
import { paymentKinds } from '../sale/payment'
import { cart, order, salesWith, saleTypes, type CartLine } from '../sale/sale'
import { splitCommodityBySku } from '../cart/totals'

const type = () => sale.currentSalesType
const member = () => sale.memberDetail
const cardCode = () => member()?.cardCode ?? ''
const coupons = () => sale.membershipCoupon
const points = () => Math.max(0, Number(sale.integralUse?.payNum) || 0)
const soldLines = () => splitCommodityBySku(cart()).filter((line) => line.qty > 0)
const isGift = (line: CartLine) => line.saleTypeID === saleTypes.gift
const sumOf = (lines: CartLine[]) => lines.reduce((sum, line) => add(sum, line.qty), 0)

/** Asks the member system about own coupons, and about own points or else those of the returned order. */
function askMemberSystem(lines: CartLine[]) {
  const ownCouponCodes = [...coupons(), sale.memberDiscountCoupon].flatMap((coupon) =>
    coupon && !isCheckedOutside(coupon) ? [coupon.couponCode] : [],
  )
  const sourcePoints = Number(sale.returnGoodsDatas?.dischargeIntegral) || 0
  const pointsToCheck = points() ? (isCheckedOutside(sale.integralUse) ? 0 : points()) : Math.max(0, sourcePoints)
  if (!sumOf(lines) || (!ownCouponCodes.length && !pointsToCheck)) return undefined
  const tactic = pointsToCheck ? (sale.cashRuleForMember?.tacticCode ?? '') : ''
  return certificationCoupon(
    cardCode(),
    ownCouponCodes,
    lines.map((line) => line.barCode),
    tactic,
    !salesWith.termsOfSoldOrder.includes(type()),
  )
}

const askWithoutGifts = () => (member() ? askMemberSystem(soldLines().filter((line) => !isGift(line))) : undefined)
const isReturn = () => salesWith.returnedGoods.includes(type())

/** Why the member system refuses, or nothing. It may refuse without a word. */
const whyRefused = (answer: CouponCheck | undefined, t: Translate) =>
  !answer || answer.isEnableUse
    ? undefined
    : answer.msg || answer.message || t('benefitsNotForGoods', '优惠券或积分不能用于这些商品')

/** Why the member system refuses these coupons or points for these goods. */
export const certificationFault = async (t: Translate) =>
  whyRefused(isReturn() ? undefined : await askWithoutGifts(), t)

/**
 * Marks coupons of a returned order that the member system refuses for the new goods, so that they don't change the
 * prices.
 */
export async function markRefusedCoupons() {
  const answer = isReturn() ? await askWithoutGifts() : undefined
  if (!answer || answer.isEnableUse) return
  const refused = (answer.couponUsedOutPutDto ?? []).filter((one) => !one.isEnableUse).map((one) => one.couponCodes)
  const marked = <C extends Coupon | null>(coupon: C) =>
    coupon && refused.includes(coupon.couponCode) ? { ...coupon, isNotAvailable: true } : coupon
  patch(sale, {
    membershipCoupon: sale.membershipCoupon.map(marked),
    memberDiscountCoupon: marked(sale.memberDiscountCoupon),
  })
  // Without the discount coupon the new goods cost more.
  if (sale.memberDiscountCoupon?.isNotAvailable) calculation()
}

/** Checks the coupons in use with the member system once more before the order, this time with the gifts. */
export async function orderCertificationFault(t: Translate) {
  if (!member() || isReturn() || (!coupons().length && !sale.memberDiscountCoupon)) return undefined
  return whyRefused(await askMemberSystem(soldLines()), t)
}

/** Checks goods that are bought for points. In a normal sale, refuses benefits if more is refunded than paid. */
export async function pointsExchangeFault(t: Translate) {
  if (type() === saleTypes.forPoints) {
    const needed = cart().reduce((sum, line) => add(sum, multiply(Number(line.exchangeIntegral) || 0, line.qty)), 0)
    const tactic = sale.integralExchangeCommodity?.tacticCode ?? ''
    const answer = await ProductUsedCheckBool(
      cardCode(),
      splitCommodityBySku(cart()).map((line) => line.barCode),
      needed,
      tactic,
    )
    return whyRefused(answer ?? { isEnableUse: false }, t)
  }
  if (type() !== saleTypes.normal || Number(order().payamount) >= 0) return undefined
  if (points()) return t('RefundUnavailablePoints', '退大于换或者只退不换不可使用积分')
  return coupons().length ? t('RefundUnavailableCoupons', '退大于换或者只退不换不可使用优惠券') : undefined
}

/** An exchange coupon stands for certain goods, and only for so many. */
export async function exchangeCouponFault(t: Translate) {
  const coupon = sale.fanOrMembersExchangeCoupon
  if (type() !== saleTypes.forCoupon) return undefined
  if (!coupon) return t('PleaseEnterExchangeVoucherFirst', '请先录入兑换券')
  const lines = cart().filter((line) => !isGift(line))
  const most = Number(coupon.exchangeProductMax) || 0
  if (most && sumOf(lines) > most) return t('POSpurchaseQuantity', '购买数量不能大于兑换券最大兑换数量{0}', most)
  const [key, guid] = isReservedApart(coupon) ? [coupon.couponKeycode, sale.respondCode] : []
  await ExchangeCouponUsedCheck(
    coupon.couponCode,
    sale.respondCode,
    lines.map(({ skuId, qty }) => ({ skuId, num: qty })),
    cardCode(),
    key,
    guid,
  )
  return undefined
}

/** Names a gift coupon without its gift. */
function withoutGift(t: Translate) {
  const without = coupons().find(
    (coupon) => coupon.isGift && !cart().some((line) => line.qty > 0 && line.giftCouponCode === coupon.couponCode),
  )
  return without && sumOf(soldLines().filter((line) => !isGift(line)))
    ? t('noFreeGifts1', '卡券{0},没有选择赠品', without.couponName)
    : undefined
}
const hasSoldTerms = () => salesWith.termsOfSoldOrder.includes(type())
/** A gift coupon needs its gift, but not in an exchange: the customer may have kept it. */
export const giftCouponFault = (t: Translate) => (hasSoldTerms() ? undefined : withoutGift(t))

/** Refuses points and coupons that the sale doesn't need, so that nobody wastes them. */
export function receivableFault(t: Translate) {
  const giftFault = withoutGift(t)
  if (giftFault && hasSoldTerms()) return void toast(giftFault)
  if (giftFault || !salesWith.reservedBenefits.includes(type())) return giftFault
  const due = Number(order().payamount)
  const worths = coupons().map((coupon) => Number(coupon.denomination) || 0)
  if (due === 0)
    return points() || coupons().some((coupon) => !coupon.isGift)
      ? t('TheReceivableAmount', '应收金额为0，不需使用积分抵现或会员优惠券结算，请检查')
      : undefined
  const ofPoints = points() ? Number(sale.integralUse!.amount) : 0
  const total = worths.reduce(add, ofPoints)
  const excess = subtract(total, due)
  // Whether one of them isn't needed: without it the rest would still be enough.
  const isNeedless =
    excess > 0 && ((ofPoints > 0 && excess >= ofPoints) || worths.some((worth) => worth > 0 && excess >= worth))
  return isNeedless
    ? t('DiscountGreaterSettlement', '会员优惠使用金额{0}大于应收金额{1},请检查', total, due)
    : undefined
}

/** The cart may have shrunk since its coupons were chosen. Those of a sold order met their terms when it was sold. */
export const couponTermsFault = (t: Translate) =>
  sale.returnGoodsDatas
    ? undefined
    : termsFault(
        benefitsInUse((kind) => kind.askedAs).map(({ benefit }) => benefit),
        t,
      )

/** Refuses a discount coupon that makes nothing cheaper beside the promotions. Those of a sold order were used already. */
export const needlessDiscountFault = (t: Translate) =>
  sale.returnGoodsDatas || !sale.memberDiscountCoupon
    ? undefined
    : discountFault([sale.memberDiscountCoupon], cart(), t)

/** Coupons of a sold order that have ended since. The member system doesn't know the mall's vouchers. */
export async function expiredCouponsFault(t: Translate) {
  const { couponList, payList = [] } = sale.returnGoodsDatas ?? {}
  const ofMall = payList.filter(({ payTypeId }) => payTypeId === paymentKinds.mallVoucher)
  const returned = (couponList ?? []).filter(
    ({ couponCode }) => !ofMall.some(({ balanceNumber }) => balanceNumber === couponCode),
  )
  if (DigitalTypeParameters('SD0195') !== 0 || !salesWith.sourceOrder.includes(type()) || !returned.length)
    return undefined
  const times = await GetCouponEffByCode(returned.map(({ couponCode }) => couponCode))
  const over = times.filter(
    ({ effStartTime, effEndTime }) => !ISDATEBETWEEN(serverTime().getTime(), effStartTime, effEndTime),
  )
  const names = over.map(
    ({ couponCode }) =>
      `${couponCode}-${returned.find((coupon) => coupon.couponCode === couponCode)?.couponName ?? ''}`,
  )
  return names.length
    ? t('TheCouponHasExpired', '优惠券已过期，参数SD0195管控不能退货，已过期的优惠券包括{0}', names.join(','))
    : undefined
}

/**
 * Checks that the points are within their rule, with the order as it is now. It has a formula of its own, and doesn't
 * use that of `points.ts`.
 */
export function pointsRangeFault(t: Translate) {
  const rule = sale.cashRuleForMember
  if (!points() || !rule?.integral) return undefined
  const due = Number(order().payamount)
  if (rule.abovePayamount > due)
    return t('ConsumptionAmountNotFull', '消费金额未满{0}不能使用积分', FMONEY(rule.abovePayamount, 2))
  const perYuan = divide(rule.integral, rule.cashAmount)
  const limit = (value: number) =>
    rule.limitTypeid === 2 ? multiply(multiply(value / 100, due), perYuan) : multiply(value, perYuan)
  const lower = rule.limitTypeid === 2 ? Math.floor(limit(rule.limitDown)) : limit(rule.limitDown)
  const upper = roundHalfUp(Math.abs(limit(rule.limitUp)))
  return points() < lower || points() > upper
    ? t('PointRedemptionRange', '积分兑换范围{0}积分之间,请调整', `${lower}-${upper}`)
    : undefined
}

/** Checks that a fan's coupon is still reserved for this sale in the brand's own member system. */
export async function brandReservationFault(t: Translate) {
  const ofFans = benefitsInUse((kind) => kind.ofFans).map(({ benefit }) => benefit)
  const reserved = ofFans.filter(isReservedApart).pop()
  if (!reserved?.respondCode || salesWith.noBrandCoupons.includes(type())) return undefined
  const { couponOccupys = [] } = await SearchIntegralAndCouponReleaseLogByGuId(cardCode(), '', reserved.respondCode)
  return couponOccupys.some(({ isReleased }) => isReleased)
    ? t('UaOccupancyRecordReleased', 'ua粉丝券的占用记录已被释放')
    : undefined
}
