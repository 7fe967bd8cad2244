import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { couponOf, type OwnCoupon } from './people'

interface Voucher {
  couponCode: string
  couponName: string
  denomination: number
  usageRules: string
  regularSaleEnabled?: boolean
  /** The coupon is only valid for this product. */
  productId?: number
  used?: boolean
}

/** Coupons that belong to no member: anybody may use them. */
export const fanCoupons = (world: World) =>
  world.keep('fanCoupons', (): OwnCoupon[] => [
    { ...couponOf('twenty', 'FS1001'), couponName: '粉丝 20 元券' },
    { ...couponOf('regular', 'FS1002'), couponName: '粉丝正价 30 元券' },
    { ...couponOf('over', 'FS1003'), couponName: '过期的粉丝券' },
    { ...couponOf('tenPercent', 'FS1004'), couponName: '粉丝九折券' },
    { ...couponOf('sunday', 'FS1005'), couponName: '粉丝 10 元券，不与积分同用', integralDeductionDisabled: true },
    { ...couponOf('sunday', 'FS1006'), couponName: '粉丝上衣 15 元券', denomination: 15, productId: 1001 },
  ])

export const vouchers = (world: World) =>
  world.keep('mallVouchers', (): Voucher[] => [
    { couponCode: 'SC1001', couponName: '商场 50 元券', denomination: 50, usageRules: '全场通用' },
    { couponCode: 'SC1002', couponName: '商场 10 元券', denomination: 10, usageRules: '全场通用' },
    {
      couponCode: 'SC1003',
      couponName: '商场正价券',
      denomination: 20,
      usageRules: '限正价商品',
      regularSaleEnabled: true,
    },
    {
      couponCode: 'SC1004',
      couponName: '商场上衣 15 元券',
      denomination: 15,
      usageRules: '限纯棉圆领上衣',
      productId: 1001,
    },
  ])

/** Whether an order contains goods that a coupon is for. */
export const fitsGoods = (world: World, { productId }: { productId?: number }, codes: unknown) =>
  !productId ||
  catalogue(world).skus.some((sku) => sku.productId === productId && (codes as string[]).includes(sku.barcode))

function voucher(world: World, code: unknown) {
  const found =
    vouchers(world).find(({ couponCode }) => couponCode === String(code).toUpperCase()) ??
    refuse(`商场券 ${String(code)} 不存在`)
  return found.used ? refuse(`商场券 ${found.couponCode} 已使用`) : found
}

export const outsideCouponOperations: Record<
  string,
  (world: World, input: Fields) => { resultInfo?: unknown; data?: unknown }
> = {
  WriteOffFanCoupons(world, { couponNumbers }) {
    for (const coupon of fanCoupons(world))
      if ((couponNumbers as string[]).includes(coupon.couponCode)) coupon.used = true
    return { resultInfo: null }
  },
  RollFanCoupons(world, { couponNumbers }) {
    for (const coupon of fanCoupons(world))
      if ((couponNumbers as string[]).includes(coupon.couponCode)) coupon.used = false
    return { resultInfo: null }
  },
  MallCouponsUsedCheckInApi: (world, { couponCodes, skuCodes }) => ({
    data: (couponCodes as string[]).map((code) => {
      const { productId, ...coupon } = voucher(world, code)
      if (!fitsGoods(world, { productId }, skuCodes)) refuse(`${coupon.couponName} 不能用于这些商品`)
      return {
        ...coupon,
        couponId: 1,
        mallCouponCode: coupon.couponCode,
        effectiveEnd: new Date(Date.now() + 30 * 86_400_000).toISOString(),
        isEnableUse: true,
      }
    }),
  }),
  UseMallCouponUsage(world, { couponCodes }) {
    for (const code of couponCodes as string[]) voucher(world, code).used = true
    return { data: true }
  },
}
