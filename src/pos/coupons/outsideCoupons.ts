import { patch, readDate, serverTime } from '@/common'
import { ServerError, type Translate } from '@/api'
import { add } from '@/common/posArithmetic'
import {
  couponKinds,
  IntegralOccupyChange,
  isReservedApart,
  MallCouponsUsedCheckInApi,
  SearchCollarCardByCode,
  type Coupon,
  type FoundCoupon,
  type MallVoucher,
} from '@/members'
import { sale } from '../sale/state'
import { calculation } from '../cart/cart'
import { toBePaidAmount } from '../payment/money'
import { checkout } from '../sale/checkout'
import { discountDecimals } from '../cart/priceChange'
import { cart } from '../sale/sale'
import { barredCouponFault } from '../promotions/checks'
import { followRegularPrices } from '../members/applyBenefits'
import { benefitKinds, benefitsInUse, discountCoupon, needsRegularPrice } from '../cart/benefitKinds'
import { benefitPayments, releaseOutsideCoupons } from '../members/benefits'
import { couponsFor, discountFault, termsFault, VerifyCouponMinDiscount } from './coupons'
import { member } from '../members/member'
import { splitCommodityBySku } from '../cart/totals'

/** Coupons that stand in no member's list: those of a brand's fans, and the vouchers of the mall. They count before all money. */
export const mallVouchers = () => sale.marketCoupon
const worthOf = (rows: { denomination: number }[]) =>
  rows.reduce((sum, { denomination }) => add(sum, Number(denomination) || 0), 0)
/** What these coupons pay, which may be less than they are worth. In a return, the payments of the sold order include it. */
export function paidByOutsideCoupons() {
  const ways = benefitsInUse((kind) => kind.isOutside).map(({ kind }) => kind.paidAs)
  return benefitPayments().reduce(
    (sum, { payTypeid, amount }) => (ways.includes(payTypeid) ? add(sum, amount) : sum),
    0,
  )
}

/** Money that was entered earlier was counted without these coupons: they may pay no more than is still due, and change no price. */
function lateFault(worth: number, changesPrices: boolean, t: Translate) {
  if (toBePaidAmount() <= 0) return t('NoAmountPayable', '没有待付金额')
  const isLate = checkout.payments.length > 0 && (worth > toBePaidAmount() || changesPrices)
  return isLate ? t('couponsBeforeMoney', '请先去掉已录入的付款（点 × 或“退款”），再使用这张券') : undefined
}

/** Barcodes, as coupons may be for certain goods. A package counts by its parts. */
const soldBarcodes = () =>
  splitCommodityBySku(cart())
    .filter(({ qty }) => qty > 0)
    .map(({ barCode }) => barCode)

const askFanCoupon = (code: string) =>
  SearchCollarCardByCode([code], serverTime(), member()?.cardCode ?? '', soldBarcodes(), true)

/** The kind of a fan's coupon, by its type. Exchange coupons need a sale of a separate type. */
const fanKinds: Record<number, 'fanCoupons' | 'fanDiscountCoupon' | undefined> = {
  [couponKinds.amount]: 'fanCoupons',
  [couponKinds.discount]: 'fanDiscountCoupon',
}

/** Looks up a fan's coupon by its code. Throws a message if it can't be used here. */
export async function findFanCoupon(code: string, t: Translate): Promise<FoundCoupon> {
  const refuse = (text: string) => {
    throw new ServerError(text)
  }
  const saleTypeFault = (found: Coupon) =>
    couponsFor([found], sale.currentSalesType).length ? undefined : t('couponOtherSale', '该券不适用于当前销售类型')
  const isCode = ({ couponCode }: { couponCode: unknown }) => String(couponCode).toLowerCase() === code.toLowerCase()
  if (benefitsInUse((kind) => kind.askedAs).some(({ benefit }) => isCode(benefit)))
    refuse(t('couponInUse', '本单已用这张券'))
  const customer = member()
  const ofMember = customer?.coupons.find(isCode)
  if (ofMember) refuse(saleTypeFault(ofMember) ?? t('isMembersCoupon', '{0} 是会员的优惠券，请在会员优惠中选择', code))
  const [coupon] = await askFanCoupon(code)
  if (!coupon) return refuse(t('noFanCoupon', '没有可用的优惠券 {0}', code))!
  const { cardCode, couponTypeId, denomination, effectiveEnd } = coupon
  const name = fanKinds[couponTypeId]
  const fanCoupon = { ...coupon, couponTypeid: couponTypeId }
  if (!name || !(Number(denomination) > 0))
    return refuse(saleTypeFault(fanCoupon) ?? t('notAnAmountCoupon', '{0} 不是代金券', coupon.couponName))!
  const { isDiscount } = benefitKinds[name] as { isDiscount?: true }
  if (readDate(effectiveEnd ?? '').getTime() < serverTime().getTime())
    refuse(t('couponIsOver', '优惠券 {0} 已过期', code))
  if (cardCode && cardCode !== customer?.cardCode)
    refuse(t('InconsistentCardVoucher', '卡券绑定会员卡号与当前会员卡号不一致'))
  const other = isDiscount && discountCoupon()
  if (other) refuse(t('oneDiscountCoupon', '已在使用 {0}，折扣券只能用一张', other.couponName))
  const fault =
    (fanCoupon.integralDeductionDisabled && sale.integralUse
      ? t('CouponsNotAllowPointsRedeemed', '使用的券不允许积分抵现')
      : undefined) ??
    termsFault([fanCoupon], t) ??
    lateFault(isDiscount ? 0 : Number(denomination), isDiscount || needsRegularPrice(coupon), t) ??
    VerifyCouponMinDiscount([fanCoupon], cart(), discountDecimals(), t) ??
    discountFault([fanCoupon], cart(), t) ??
    (await barredCouponFault(name, [fanCoupon], t))
  return fault ? refuse(fault)! : fanCoupon
}

/** Pays with a fan's coupon, or applies its discount. A coupon of a brand's own member system is reserved first. */
export async function payWithFanCoupon(coupon: FoundCoupon, t: Translate) {
  let { respondCode = '' } = coupon
  if (isReservedApart(coupon)) {
    const customer = member()
    const reservation = await IntegralOccupyChange(
      customer?.cardCode ?? '',
      0,
      [],
      [coupon.couponCode],
      customer?.thirdMemberDetail?.cardCode ?? null,
    )
    if (!reservation.isSuccess) throw new ServerError(reservation.message || t('FailedUseCoupon', '使用优惠券失败'))
    respondCode = reservation.respondCode
  }
  const name = fanKinds[coupon.couponTypeId]!
  const used = { ...coupon, respondCode }
  patch(sale, { [name]: Array.isArray(sale[name]) ? [...sale[name], used] : used })
  calculation()
}

/** A voucher of the mall by its code, as the mall allows it for these goods. */
export async function findMallVoucher(code: string, t: Translate): Promise<MallVoucher> {
  const [voucher] = await MallCouponsUsedCheckInApi([code], false, soldBarcodes())
  if (!voucher || voucher.isEnableUse === false)
    throw new ServerError(voucher?.msg || t('noMallVoucher', '没有可用的商场券 {0}', code))
  const couponCode = voucher.couponCode || voucher.mallCouponCode || code
  return { ...voucher, couponCode, mallCouponCode: voucher.mallCouponCode || couponCode, whetherUse: true }
}

/** Why these vouchers can't be added to those in use, or nothing. */
export async function newVouchersFault(chosen: MallVoucher[], t: Translate) {
  const added = chosen.filter(({ couponCode }) => !mallVouchers().some((voucher) => voucher.couponCode === couponCode))
  if (!added.length) return undefined
  return lateFault(worthOf(added), added.some(needsRegularPrice), t) ?? barredCouponFault('marketCoupon', added, t)
}

/** Fans' coupons that aren't reserved for a sale must still be valid before the order. */
export async function fanCouponFault(t: Translate) {
  // Coupons of a sold order have paid already.
  const used = sale.returnGoodsDatas ? [] : benefitsInUse((kind) => kind.ofFans).map(({ benefit }) => benefit)
  const free = used.filter((coupon) => !isReservedApart(coupon))
  const answers = await Promise.all(free.map(({ couponCode }) => askFanCoupon(couponCode)))
  const gone = free.find((_coupon, index) => !answers[index].length)
  return gone && t('fanCouponIsGone', '优惠券 {0} 已不能使用。请返回商品重新结算，已收的钱不要重复收', gone.couponCode)
}

/** The mall's vouchers aren't reserved for a sale either: they must still be valid before the order. */
export async function mallVoucherFault(t: Translate) {
  const codes = sale.returnGoodsDatas ? [] : mallVouchers().map(({ couponCode }) => couponCode)
  if (!codes.length) return undefined
  const vouchers = await MallCouponsUsedCheckInApi(codes, false, soldBarcodes())
  const refusedCode = codes.find(
    (code) =>
      !vouchers.some(
        ({ couponCode, mallCouponCode, isEnableUse }) =>
          [couponCode, mallCouponCode].includes(code) && isEnableUse !== false,
      ),
  )
  return (
    refusedCode &&
    (vouchers.find(({ isEnableUse }) => isEnableUse === false)?.msg ||
      t('mallVoucherIsGone', '商场券 {0} 已不能使用。请返回商品重新结算，已收的钱不要重复收', refusedCode))
  )
}

/** Pays with these vouchers, and no others. */
export function returnmallVoucher(vouchers: MallVoucher[]) {
  const changesPrices = [...mallVouchers(), ...vouchers].some(needsRegularPrice)
  sale.marketCoupon = vouchers
  if (changesPrices) followRegularPrices()
}

/** Gives these coupons back to the customer. Prices are what they were without them. */
export function dropOutsideCoupons() {
  if (sale.returnGoodsDatas || !benefitsInUse((kind) => kind.isOutside).length) return
  releaseOutsideCoupons()
  calculation()
}
