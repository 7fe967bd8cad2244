import { patch } from '@/common'
import type { Coupon } from '@/members'
import { sale } from '../sale/state'
import { openBeside } from '../counter/open'
import { giftsLeft } from '../cart/returnRules'
import { cart } from '../sale/sale'

/** The coupon whose gifts are listed now. */
export const giftCoupon = () => sale.ComplimentaryCouponSearchGoods?.coupon

/** How many gifts a coupon can still give in this sale. In a return, those that it gave with the sold order count too. */
const countGiftsLeft = (coupon: Coupon) => giftsLeft(coupon, cart(), sale.returnGoodsDatas?.detailList)

/** The gift coupons in use that have something left to give. */
export const pendingGiftCoupons = () =>
  sale.membershipCoupon
    .filter((coupon) => coupon.isGift && countGiftsLeft(coupon) > 0)
    .map((coupon) => ({ coupon, left: countGiftsLeft(coupon) }))

/** Shows what a coupon gives. */
export function offerGifts(coupon: Coupon) {
  sale.ComplimentaryCouponSearchGoods = { coupon }
  return openBeside('skuChooseGoods/skuChooseGoodsRouter/skuChooseGoodsRouter', { gifts: coupon.couponCode })
}
/** The gifts that are listed. Each opening is an object of its own, so `endGifts` ends only the one it is given. */
export const giftsShown = () => sale.ComplimentaryCouponSearchGoods
export const endGifts = (shown: ReturnType<typeof giftsShown>) => {
  if (giftsShown() === shown) sale.ComplimentaryCouponSearchGoods = null
}

/** Lists all that the shop sells again, instead of the goods of a promotion or a coupon. */
export const listAllGoods = () => void patch(sale, { acticitySearchGoods: null, ComplimentaryCouponSearchGoods: null })
