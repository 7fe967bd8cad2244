import { benefitsInUse, isRegular } from './benefitKinds'
import { sale } from '../sale/state'
import { saleTypes } from '../sale/sale'

/** A coupon or gift card for goods at their regular price is in use: no promotion holds beside it. */
export const MemberPositivePriceCoupons = () =>
  benefitsInUse().some(({ benefit }) => isRegular(benefit)) ||
  (saleTypes.ofSoldOrder.includes(sale.currentSalesType) && !!sale.returnGoodsDatas && isRegular(sale.returnGoodsDatas))
