import { state } from '@/store'
import { saleTypes } from '../sale/sale'

export const isRegular = (benefit: Record<string, unknown>) => !!benefit.regularSaleEnabled

/** A coupon or gift card for goods at their regular price is in use: no promotion holds beside it. */
export const MemberPositivePriceCoupons = () =>
  [...state.membershipCoupon, ...state.fanCoupons, ...state.marketCoupon].some(isRegular) ||
  (saleTypes.ofSoldOrder.includes(state.currentSalesType) && !!state.returnGoodsDatas && isRegular(state.returnGoodsDatas)) ||
  state.RegularGiftCard.length > 0
