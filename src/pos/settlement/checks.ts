import { ServerError, type Translate } from '@/api'
import { deliveryFault } from '../delivery/lines'
import { buyLimitFault } from '../goods/buyLimits'
import { groupFault } from '../goods/groupSale'
import { giftCardFault } from '../payment/balances'
import { creditFault } from '../payment/shoppingCredit'
import { heldOrderFault } from '../orders/holds'
import { fanCouponFault, mallVoucherFault } from '../coupons/outsideCoupons'
import { reserveWhatIsUsed } from '../members/benefits'
import { awaitPrices } from '../promotions/repricing'
import { activityBenefitFault, addOnFault, flashSaleFault, jointGiftFault, sameSizeFault } from '../promotions/checks'
import {
  componentsFault,
  negativeExchangeFault,
  newSizeFault,
  salespersonFault,
  serialStockFault,
  serialUseFault,
  shoppingBagFault,
} from './goodsChecks'
import {
  brandReservationFault,
  orderCertificationFault,
  certificationFault,
  couponTermsFault,
  exchangeCouponFault,
  expiredCouponsFault,
  giftCouponFault,
  needlessDiscountFault,
  pointsExchangeFault,
  pointsRangeFault,
  receivableFault,
} from './memberChecks'
import { soldOrderFault } from '../returns/beginReturn'
import { isDelivery } from '../sale/sale'
import { firstFault, type Check } from './firstFault'

/**
 * The checks before a sale goes to its payment, in the order of their answers: the first fault is the one that the cashier
 * sees.
 */
const atSettle: Check[] = [
  heldOrderFault,
  soldOrderFault,
  groupFault,
  negativeExchangeFault,
  newSizeFault,
  addOnFault,
  (t) => activityBenefitFault(t),
  certificationFault,
  pointsExchangeFault,
  exchangeCouponFault,
  flashSaleFault,
  componentsFault,
  sameSizeFault,
  () => jointGiftFault(),
  couponTermsFault,
  receivableFault,
  needlessDiscountFault,
  shoppingBagFault,
  salespersonFault,
  serialStockFault,
  // The delivery is chosen after this, and may take the codes off the line.
  (t) => (isDelivery() ? undefined : serialUseFault(t)),
  expiredCouponsFault,
  buyLimitFault,
]

/**
 * The checks before a wallet payment and before the order: of what may have changed since, and of what is complete only
 * now.
 */
const beforeOrder: Check[] = [
  heldOrderFault,
  soldOrderFault,
  giftCouponFault,
  orderCertificationFault,
  couponTermsFault,
  pointsRangeFault,
  giftCardFault,
  creditFault,
  fanCouponFault,
  mallVoucherFault,
  serialUseFault,
  flashSaleFault,
  () => jointGiftFault(),
  buyLimitFault,
  brandReservationFault,
  (t) => deliveryFault(t),
  serialStockFault,
  (t) => activityBenefitFault(t),
]

export const settleFault = (t: Translate) => firstFault(atSettle, t)

/** Throws a message if the order can't be made yet. Prices that are still being requested come first. */
export async function mustBeSound(t: Translate) {
  await awaitPrices()
  const fault = await firstFault(beforeOrder, t)
  if (fault) throw new ServerError(fault)
  await reserveWhatIsUsed()
}
