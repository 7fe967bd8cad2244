import { serverTime } from '@/common'
import { ServerError, type Translate } from '@/api'
import { add } from '@/common/posArithmetic'
import {
  couponKinds,
  IntegralOccupyChange,
  isHeldApart,
  MallCouponsUsedCheckInApi,
  SearchCollarCardByCode,
  type FoundCoupon,
  type MallVoucher,
} from '@/members'
import { sale } from '../sale/state'
import { calculation } from '../cart/cart'
import { checkout, toBePaidAmount } from '../money/checkout'
import { discountDecimals } from '../cart/priceChange'
import { cart } from '../sale/sale'
import { releaseBenefits, releaseFanCoupons } from './benefits'
import { VerifyCouponMinDiscount } from './coupons'
import { member } from './member'

/** Coupons that stand in no member's list: those of a brand's fans, and the vouchers of the mall. They count before all money. */
const fanCoupons = () => sale.fanCoupons
export const mallVouchers = () => sale.marketCoupon
const worthOf = (rows: { denomination: number }[]) =>
  rows.reduce((sum, { denomination }) => add(sum, Number(denomination) || 0), 0)
/** Those of a sold order come with its payments. */
export const outsideCouponWorth = () => (sale.returnGoodsDatas ? 0 : worthOf([...fanCoupons(), ...mallVouchers()]))

/** Money that lies there already was counted without the coupons: they may take no more than is left of the sale, and change no price. */
export function couponsFault(rows: { denomination: number; regularSaleEnabled?: boolean }[], t: Translate) {
  if (toBePaidAmount() <= 0) return t('NoAmountPayable', '没有待付金额')
  const isLate =
    checkout.payments.length > 0 && (worthOf(rows) > toBePaidAmount() || rows.some((row) => row.regularSaleEnabled))
  return isLate ? t('couponsBeforeMoney', '请先撤回已收的款，再使用这张券') : undefined
}

const askFanCoupon = (code: string) =>
  SearchCollarCardByCode(
    [code],
    serverTime(),
    member()?.cardCode ?? '',
    cart().map(({ barCode }) => barCode),
    true,
  )

/** A fan's coupon by its code. What keeps it from paying here is thrown in words. */
export async function findFanCoupon(code: string, t: Translate): Promise<FoundCoupon> {
  const refuse = (text: string) => {
    throw new ServerError(text)
  }
  const isCode = ({ couponCode }: { couponCode: unknown }) => String(couponCode).toLowerCase() === code.toLowerCase()
  if ([...fanCoupons(), ...sale.membershipCoupon].some(isCode)) refuse(t('couponInUse', '这张券已在使用'))
  const customer = member()
  if (customer?.coupons.some(isCode)) refuse(t('isMembersCoupon', '{0} 是会员的优惠券，请在会员优惠中选择', code))
  const [coupon] = await askFanCoupon(code)
  if (!coupon) return refuse(t('noFanCoupon', '没有可用的优惠券 {0}', code))!
  const { cardCode, couponTypeId, denomination, effectiveEnd } = coupon
  if (couponTypeId !== couponKinds.amount || !(Number(denomination) > 0))
    refuse(t('notAnAmountCoupon', '{0} 不是代金券，请在收银台使用', coupon.couponName))
  if (Date.parse(effectiveEnd) < serverTime().getTime()) refuse(t('couponIsOver', '优惠券 {0} 已过期', code))
  if (cardCode && cardCode !== customer?.cardCode)
    refuse(t('InconsistentCardVoucher', '卡券绑定会员卡号与当前会员卡号不一致'))
  const fault =
    couponsFault([coupon], t) ??
    VerifyCouponMinDiscount([{ ...coupon, couponTypeid: couponTypeId }], cart(), discountDecimals(), t)
  return fault ? refuse(fault)! : coupon
}

/** Pays with a fan's coupon. One of a brand's own member system is held first. */
export async function useFanCoupon(coupon: FoundCoupon, atRegular: boolean, t: Translate) {
  let { respondCode = '' } = coupon
  if (isHeldApart(coupon)) {
    const customer = member()
    const hold = await IntegralOccupyChange(
      customer?.cardCode ?? '',
      0,
      [],
      [coupon.couponCode],
      customer?.thirdMemberDetail?.cardCode ?? null,
    )
    if (!hold.isSuccess) throw new ServerError(hold.message || t('FailedUseCoupon', '使用优惠券失败'))
    respondCode = hold.respondCode
  }
  sale.fanCoupons = [...sale.fanCoupons, { ...coupon, respondCode }]
  if (atRegular) calculation()
}

/** A voucher of the mall by its code, as the mall allows it for these goods. */
export async function findMallVoucher(code: string, t: Translate): Promise<MallVoucher> {
  const [found] = await MallCouponsUsedCheckInApi(
    [code],
    false,
    cart().map(({ barCode }) => barCode),
  )
  if (!found || found.isEnableUse === false)
    throw new ServerError(found?.msg || t('noMallVoucher', '没有可用的商场券 {0}', code))
  const couponCode = found.couponCode || found.mallCouponCode || code
  return { ...found, couponCode, mallCouponCode: found.mallCouponCode || couponCode, whetherUse: true }
}

/** Nobody holds fans' coupons for a sale, but some brands: before the order they must still be there. */
export async function fanCouponFault(t: Translate) {
  // Those of a sold order have paid already.
  const free = sale.returnGoodsDatas ? [] : fanCoupons().filter((coupon) => !isHeldApart(coupon))
  const answers = await Promise.all(free.map(({ couponCode }) => askFanCoupon(couponCode)))
  const gone = free.find((_coupon, index) => !answers[index].length)
  return gone && t('fanCouponIsGone', '优惠券 {0} 已不能使用，请返回商品后重新收款', gone.couponCode)
}

/** Nor does anybody hold the mall's vouchers. */
export async function mallVoucherFault(t: Translate) {
  const codes = sale.returnGoodsDatas ? [] : mallVouchers().map(({ couponCode }) => couponCode)
  if (!codes.length) return undefined
  const found = await MallCouponsUsedCheckInApi(
    codes,
    false,
    cart().map(({ barCode }) => barCode),
  )
  const refused = codes.find(
    (code) =>
      !found.some(
        ({ couponCode, mallCouponCode, isEnableUse }) =>
          [couponCode, mallCouponCode].includes(code) && isEnableUse !== false,
      ),
  )
  return (
    refused &&
    (found.find(({ isEnableUse }) => isEnableUse === false)?.msg ||
      t('mallVoucherIsGone', '商场券 {0} 已不能使用，请撤回后重新收款', refused))
  )
}

/** Pays with these vouchers, and no others. Where one asks for regular prices, no other benefit holds beside it. */
export function returnmallVoucher(vouchers: MallVoucher[], atRegular: boolean) {
  if (atRegular) releaseBenefits()
  const wasRegular = mallVouchers().some(({ regularSaleEnabled }) => regularSaleEnabled)
  sale.marketCoupon = vouchers
  if (atRegular || wasRegular) calculation()
}

/** The customer keeps them: prices are what they were without them. */
export function dropOutsideCoupons() {
  if (sale.returnGoodsDatas) return
  const changedPrices = [...fanCoupons(), ...mallVouchers()].some(({ regularSaleEnabled }) => regularSaleEnabled)
  releaseFanCoupons()
  Object.assign(sale, { fanCoupons: [], marketCoupon: [] })
  if (changedPrices) calculation()
}
