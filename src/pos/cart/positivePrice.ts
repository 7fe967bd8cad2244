import { sale } from '../sale/state'
import { saleTypes } from '../sale/sale'

export const isRegular = (benefit: Record<string, unknown>) => !!benefit.regularSaleEnabled

/** A coupon or gift card for goods at their regular price is in use: no promotion holds beside it. */
export const MemberPositivePriceCoupons = () =>
  [...sale.membershipCoupon, ...sale.fanCoupons, ...sale.marketCoupon].some(isRegular) ||
  (saleTypes.ofSoldOrder.includes(sale.currentSalesType) &&
    !!sale.returnGoodsDatas &&
    isRegular(sale.returnGoodsDatas)) ||
  sale.RegularGiftCard.length > 0
