/**
 * The member systems of brands outside the chain. Some of their coupons and points are theirs alone to check, reserve or
 * write off; nobody else needs to know their codes.
 */
const platforms = { ua: 'UA', liNing: 'LI-NING', adi: 'ADI', ezr: 'EZR', zezuRovo: 'zezurovo' }

type OfPlatform = { platformCode?: unknown } | null | undefined
const isOf =
  (...codes: string[]) =>
  (record: OfPlatform) =>
    codes.includes(String(record?.platformCode ?? ''))

/** The chain's member system can't say whether these may be used. */
export const isCheckedOutside = isOf(platforms.ua, platforms.liNing)
/** Held through the chain's member system, but in a list of their own. */
export const isReservedApart = isOf(platforms.ua)
/** Held by nobody before the order. */
export const isNeverReserved = isOf(platforms.liNing)
/** A sold order's coupons of these don't serve a second time. */
export const isUsedOnce = isOf(platforms.ua, platforms.liNing, platforms.adi)
/** Written off by their platform itself, with the order. */
export const writesOffItself = isOf(platforms.ezr)
/** Promotions know its fans' coupons by no number. */
export const hasNoCouponId = isOf(platforms.adi)
/** Points and coupons of this platform are booked after the order. */
export const isBookedAfterwards = isOf(platforms.liNing)
/** This platform keeps credit that its customers can pay with. */
export const hasShoppingCredit = isOf(platforms.zezuRovo)
