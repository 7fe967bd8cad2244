import { dialogs } from '@/platform'
import { sale } from '../sale/state'
import { ownDiscount } from './memberPrice'
import { regularPriceRules } from './benefitKinds'
import { MemberPositivePriceCoupons } from './regularPrice'
import { hasGivenPrice } from './price'
import { useTillTexts } from '../counter/texts'
import { firstSlot, firstActivity, secondActivity, noActivities, secondSlot, type Activity } from './activity'
import { saleTypes, type CartLine } from '../sale/sale'
import { giftNames } from './surplusGifts'
import { isOfWholeOrder, withWholeOrder } from './wholeOrder'

/** What a line was sold with before a coupon or a gift card sold it at the regular price. */
export interface SetAside extends Pick<CartLine, 'saleTypeID' | 'typedPrice' | 'heldPrice' | 'isUpdatePrice'> {
  /** The coupon for which the line was given away. */
  giftCouponCode?: string
  first?: Activity
  second?: Activity
  discount: number
  isPositivePrice: boolean
}

function asideOf(line: CartLine): SetAside {
  const first = firstActivity(line)
  const second = secondActivity(line)
  const { saleTypeID, typedPrice, heldPrice, isUpdatePrice, discount, isPositivePrice, giftCouponCode } = line
  return {
    // The promotion of the whole order may be another one when the coupon is taken off.
    first: isOfWholeOrder(first) ? line.replacedActivity : first,
    second: isOfWholeOrder(second) ? undefined : second,
    saleTypeID,
    typedPrice,
    heldPrice,
    isUpdatePrice,
    discount,
    isPositivePrice: !!isPositivePrice,
    ...(!!giftCouponCode && { giftCouponCode }),
  }
}

function atRegularPrice(line: CartLine, { keepsGifts, endsDiscounts }: ReturnType<typeof regularPriceRules>): CartLine {
  const isGift = line.saleTypeID === saleTypes.gift
  const isPromoted = line.activiteId > 0 || line.activiteId1 > 0
  // A line's own discount ends as well. A line that costs more than the regular price stays as it is.
  const isFull = endsDiscounts && (!isGift || isPromoted)
  if (
    line.sourceBillNo ||
    line.takesOver ||
    !(isPromoted || hasGivenPrice(line) || isFull) ||
    (isFull && !isPromoted && line.payPrice > line.retailPrice) ||
    (isGift && Number(line.presentFromSeq) > 0 && keepsGifts)
  )
    return line
  const plain: CartLine = {
    ...line,
    ...noActivities(),
    typedPrice: undefined,
    heldPrice: undefined,
    isUpdatePrice: false,
    isPositivePrice: !!line.isPositivePrice || isFull,
    setAside: line.setAside ?? asideOf(line),
    saleTypeID: isGift && line.activiteId > 0 ? sale.currentSalesType : line.saleTypeID,
  }
  return { ...plain, discount: isFull ? 1 : ownDiscount(plain) }
}

/** Restores a line to what it was before. Its promotion is requested again. */
function asBefore({ setAside, ...line }: CartLine): CartLine {
  const { first, second, discount, ...rest } = setAside!
  const before = { ...line, ...firstSlot(first), ...secondSlot(second), ...rest } as CartLine
  // A member may have been added to the sale or removed since.
  return { ...before, discount: hasGivenPrice(before) ? discount : ownDiscount(before) }
}

/** Removes the price set by an exchange coupon: it holds only with that coupon. */
const ownPrice = (line: CartLine): CartLine =>
  line.saleTypeID === saleTypes.forCoupon && !line.isUpdatePrice && line.typedPrice !== undefined
    ? { ...line, typedPrice: undefined, saleTypeID: sale.currentSalesType }
    : line

const isInUse = (code: unknown) => sale.membershipCoupon.some(({ couponCode }) => couponCode === code)

/**
 * Handles a coupon's gift once the coupon isn't used. The gift is removed, unless a gift card has ended the coupon at
 * payment: then it is sold, and is free again with its coupon if the card is taken back.
 */
function withoutCoupon(gift: CartLine, isSold: boolean): CartLine[] {
  const { sellsGifts } = regularPriceRules()
  if (!isSold && !sellsGifts) return []
  const { giftCouponCode: _coupon, ...line } = gift
  const sold = { ...line, saleTypeID: sale.currentSalesType } as CartLine
  const setAside = sellsGifts || sale.freedBenefits ? asideOf(gift) : undefined
  return [{ ...sold, discount: ownDiscount(sold), setAside }]
}

/** Tells the cashier to take back the gifts of coupons that are no longer used. */
function askBack(gifts: CartLine[]) {
  if (!gifts.length) return
  void dialogs.alert(useTillTexts()('takeGiftsBack', '优惠券已取消使用，请收回赠品：{0}', giftNames(gifts)))
}

/**
 * Adjusts the lines to the coupons and gift cards in use. While one of them sells goods at the regular price, lines
 * lose their promotions; afterwards they get them back. A coupon's gifts stay as long as it is used.
 */
export function followCoupons(lines: CartLine[]): CartLine[] {
  // Returned goods keep the prices of their order.
  if (sale.returnGoodsDatas) return lines
  const adjustedLines = sale.fanOrMembersExchangeCoupon ? lines : lines.map(ownPrice)
  const restoredLines = adjustedLines.flatMap((line) => {
    const asGiven = line.setAside ? asBefore(line) : line
    return !asGiven.giftCouponCode || isInUse(asGiven.giftCouponCode)
      ? [asGiven]
      : withoutCoupon(asGiven, !line.giftCouponCode)
  })
  askBack(
    adjustedLines.filter(
      ({ lineId, giftCouponCode }) => giftCouponCode && !restoredLines.some((line) => line.lineId === lineId),
    ),
  )
  // Applies the current promotion of the whole order, also to lines added meanwhile.
  if (!MemberPositivePriceCoupons()) return restoredLines.map(withWholeOrder)
  const rules = regularPriceRules()
  return restoredLines.map((line) => atRegularPrice(line, rules))
}
