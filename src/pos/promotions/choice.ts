import { sale } from '../sale/state'
import type { FoundGoods } from '../goods/findGoods'
import { changeCart } from '../cart/cart'
import { MemberPositivePriceCoupons } from '../cart/regularPrice'
import { DigitalTypeParameters } from '../counter/parameters'
import type { Goods } from '../stock/listedGoods'
import { cart, saleTypes, type CartLine } from '../sale/sale'
import { firstSlot, firstActivity, secondActivity, secondSlot, type Activity } from '../cart/activity'
import { isOfWholeOrder } from '../cart/wholeOrder'
import { rule } from './offers'
import { ReturnBooleanExchangeRules } from './soldActivities'

/** A promotion for each of a line's two places. */
type Choice = [first?: Activity, second?: Activity]

/** The promotions that the shop's rules choose for goods, with the cart as it is now; nothing where the cashier has to. */
export function settledChoice({
  goods: { productId, skuId },
  offers,
}: Pick<FoundGoods, 'offers'> & { goods: Pick<Goods, 'productId' | 'skuId'> }): Choice | undefined {
  // A coupon for regular prices may have been chosen while the goods were looked up.
  if (!offers || MemberPositivePriceCoupons()) return []
  const { activities, best } = offers
  let choice: Choice | undefined = activities.length === 1 ? [activities[0]] : undefined
  if (rule() === 0) {
    const like = cart()
      .filter(
        (line) =>
          line.skuId === skuId &&
          line.qty > 0 &&
          !line.sourceBillNo &&
          line.saleTypeID !== saleTypes.gift &&
          line.activiteId > 0 &&
          !isOfWholeOrder(firstActivity(line)),
      )
      .pop()
    if (like) choice = [firstActivity(like), secondActivity(like)]
  }
  if (rule() === 3 && best) choice = [best]
  if (sale.currentSalesType === saleTypes.goodsBack && [1, 2].includes(DigitalTypeParameters('SD0033'))) {
    const sold = ReturnBooleanExchangeRules(cart(), { productId }, activities)
    if (sold) choice = [sold]
  }
  return choice ?? (activities.length && rule() !== 2 ? undefined : [])
}

/** The promotions among which the cashier has to choose for found goods; nothing where the shop's rules do. */
export const activitiesToChoose = (found: FoundGoods) => (settledChoice(found) ? undefined : found.offers?.activities)

/** The best promotion of a SKU holds for all its pieces: those in the cart take it too. */
export function shareBest({ goods: { skuId }, offers }: FoundGoods) {
  const best = rule() === 3 && !MemberPositivePriceCoupons() ? offers?.best : undefined
  const like = cart()
    .filter(
      (line) =>
        line.skuId === skuId &&
        !line.packageId &&
        !line.sourceBillNo &&
        line.typedPrice === undefined &&
        !line.wantsNoActivity &&
        line.saleTypeID !== saleTypes.gift,
    )
    .pop()
  if (best && like && !firstActivity(like))
    changeCart((lines) =>
      lines.map((line): CartLine => (line === like ? { ...line, ...firstSlot(best), ...secondSlot() } : line)),
    )
}

/** The promotion of found goods, as a line carries it. */
export function activityOf(found: FoundGoods, chosen?: Activity) {
  const [first, second] = chosen ? [chosen] : (settledChoice(found) ?? [])
  return { ...firstSlot(first), ...secondSlot(second) }
}
