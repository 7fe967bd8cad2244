import { sale } from '../sale/state'
import { changeCart } from '../cart/cart'
import { MemberPositivePriceCoupons } from '../cart/regularPrice'
import { atOwnPrice } from '../cart/memberPrice'
import { hasGivenPrice } from '../cart/price'
import { cart, salesWith, saleTypes, type CartLine } from '../sale/sale'
import { isOn } from '../counter/switches'
import { firstSlot, firstActivity, isSameActivity, noActivities, secondSlot, type Activity } from '../cart/activity'
import { activitiesFor } from './offers'
import { ReturnExchangeRules } from './soldActivities'
import { withWholeOrder } from '../cart/wholeOrder'
import { wholeOrderActivity } from './wholeOrder'

/** Whether a line may be sold with another promotion. */
export function isInquiryActivity(line: CartLine) {
  const type = sale.currentSalesType
  if (
    line.isPositivePrice ||
    line.saleTypeID === saleTypes.gift ||
    line.sourceBillNo ||
    line.packageId ||
    MemberPositivePriceCoupons()
  )
    return false
  return (
    !salesWith.noLinePromotions.includes(type) &&
    !(salesWith.returnedGoods.includes(type) && !sale.returnGoodsDatas && line.qty <= 0)
  )
}

/** The promotions that a line may have; nothing where none run. */
export async function inquiryActivity(line: CartLine) {
  const exchangeRules = sale.currentSalesType === saleTypes.goodsBack ? ReturnExchangeRules(cart(), line) : undefined
  if (
    !isOn('isOpenBundleActivity') &&
    !exchangeRules?.questOrderPosorderDtls.length &&
    !exchangeRules?.activityDateTime
  )
    return []
  return activitiesFor(line, exchangeRules)
}

/** The line's own promotion, beside that of the whole order. */
export const lineActivity = (line: CartLine) =>
  [firstActivity(line)].find((one) => one && !isSameActivity(one, wholeOrderActivity()))

/** Sells a line with another promotion, or with none. This removes a typed price. */
export const selectCurrentpromotionData = ({ lineId }: CartLine, activity?: Activity) =>
  changeCart((lines) =>
    lines.map((line) => {
      if (line.lineId !== lineId) return line
      const updatedLine: CartLine = {
        ...line,
        ...firstSlot(activity),
        ...secondSlot(),
        swapProductQty: 0,
        seckillEnabled: false,
        isUpdatePrice: false,
        typedPrice: undefined,
        heldPrice: undefined,
        wantsNoActivity: !activity && !hasGivenPrice(line),
      }
      return withWholeOrder(atOwnPrice(updatedLine))
    }),
  )

/** Goods bought cheaper whose condition isn't met become ordinary goods of this sale. */
export const transferToNormalSales = ({ lineId }: CartLine) =>
  changeCart((lines) =>
    lines.map((line) => {
      if (line.lineId !== lineId) return line
      return atOwnPrice({
        ...line,
        exchangeNotSatisfied: false,
        ...noActivities(),
        saleTypeID: sale.currentSalesType,
      })
    }),
  )
