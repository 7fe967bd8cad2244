import { watch } from 'vue'
import { state } from '@/store'
import { benefitsInUse } from '../cart/benefitKinds'
import { sale } from '../sale/state'
import { cart } from '../sale/sale'
import { jointGiftOpen, selectJointGift } from './jointGifts'
import { forgetOffers } from './offers'
import { salesPromotionCalculation } from './repricing'
import { followWholeOrder, forgetWholeOrder } from './wholeOrder'

function forgetOrder() {
  forgetWholeOrder()
  forgetOffers()
  selectJointGift()
}

/** The coupons in use, on which some promotions depend. */
const codesInUse = () =>
  benefitsInUse()
    .map(({ benefit }) => benefit.couponCode)
    .join()

/** Keeps the promotions up to date for as long as a till is open, whatever changes the cart. */
export function followPromotions(onError: (error: unknown) => void) {
  const stops = [
    // Choices for an order end with its goods: the next one chooses anew.
    watch(
      () => !cart().length,
      (isEmpty) => isEmpty && forgetOrder(),
    ),
    watch(
      [() => sale.commodityCollectionData, () => sale.memberDetail, () => sale.currentSalesType, codesInUse],
      () => void salesPromotionCalculation().catch(onError),
      { immediate: true },
    ),
    followWholeOrder(),
    // Joint gifts depend on day, shop and member, and a sold order that comes back has none.
    watch(
      [() => state.posLogin?.signedInOn, () => sale.memberDetail, () => !sale.returnGoodsDatas],
      () => void jointGiftOpen().catch(() => {}),
      { immediate: true },
    ),
  ]
  return () => stops.forEach((stop) => stop())
}
