/**
 * The member systems of brands outside the chain. Some of them check, reserve or write off their coupons and points
 * themselves. Their codes are used in this file only.
 */
const platforms = { ua: 'UA', liNing: 'LI-NING', adi: 'ADI', ezr: 'EZR', zezuRovo: 'zezurovo' }

type OfPlatform = { platformCode?: unknown } | null | undefined
const isOf =
  (...codes: string[]) =>
  (record: OfPlatform) =>
    codes.includes(String(record?.platformCode ?? ''))

/** The chain's member system can't say whether their points and coupons may be used. */
export const isCheckedOutside = isOf(platforms.ua, platforms.liNing)
/** Reserved through the chain's member system, but in a separate list. */
export const isReservedApart = isOf(platforms.ua)
/** Not reserved before the order. */
export const isNeverReserved = isOf(platforms.liNing)
/** Their coupons can't be used again after a sold order. */
export const isUsedOnce = isOf(platforms.ua, platforms.liNing, platforms.adi)
/** Written off by their platform itself, with the order. */
export const writesOffItself = isOf(platforms.ezr)
/** In promotions, the fans' coupons of this platform have no id. */
export const hasNoCouponId = isOf(platforms.adi)
/** Points and coupons of this platform are booked after the order. */
export const isBookedAfterwards = isOf(platforms.liNing)
/** This platform keeps credit that its customers can pay with. */
export const hasShoppingCredit = isOf(platforms.zezuRovo)
