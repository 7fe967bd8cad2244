import { benefitsInUse, needsRegularPrice } from './benefitKinds'
import { sale } from '../sale/state'
import { salesWith } from '../sale/sale'

/** True while a coupon or gift card sells goods at their regular price: no promotion holds beside it. */
export const MemberPositivePriceCoupons = () =>
  benefitsInUse().some(({ benefit }) => needsRegularPrice(benefit)) ||
  (salesWith.termsOfSoldOrder.includes(sale.currentSalesType) &&
    !!sale.returnGoodsDatas &&
    needsRegularPrice(sale.returnGoodsDatas))
