/**
 * Which coupons and vouchers a customer may use in this sale, and what they are worth.
 * Begin with `coupons.ts` for a member's own, and `outsideCoupons.ts` for those entered at payment.
 */
export { agreesToRegularPrices } from './agreesToRegularPrices'
export { couponsFor, discountFault, termsFault, toggled, VerifyCouponMinDiscount } from './coupons'
export { agreesToNewCoupon, enterExchange, exchangeCoupon } from './exchangeCoupon'
export { endGifts, giftCoupon, giftsShown, listAllGoods, offerGifts, pendingGiftCoupons } from './giftCoupons'
export {
  findFanCoupon,
  findMallVoucher,
  mallVouchers,
  newVouchersFault,
  paidByOutsideCoupons,
  returnmallVoucher,
  payWithFanCoupon,
} from './outsideCoupons'
