import { sale } from '../sale/state'
import { ownDiscount } from './memberPrice'
import { regularPriceRules } from './benefitKinds'
import { MemberPositivePriceCoupons } from './positivePrice'
import { firstSlot, inFirst, inSecond, secondSlot, type Activity } from './activity'
import { saleTypes, type CartLine } from '../sale/sale'

/** What a line was sold with before a coupon or a gift card sold it at the regular price. */
export interface SetAside extends Pick<CartLine, 'saleTypeID' | 'typedPrice' | 'heldPrice' | 'isUpdatePrice'> {
  first?: Activity
  second?: Activity
  discount: number
  isPositivePrice: boolean
}

const hasGivenPrice = ({ typedPrice, heldPrice, isUpdatePrice, saleTypeID }: CartLine) =>
  !!isUpdatePrice || heldPrice !== undefined || (typedPrice !== undefined && saleTypeID !== saleTypes.forCoupon)

function atRegularPrice(line: CartLine, { keepsGifts, endsDiscounts }: ReturnType<typeof regularPriceRules>): CartLine {
  const isGift = line.saleTypeID === saleTypes.gift
  const isPromoted = line.activiteId > 0 || line.activiteId1 > 0
  // What costs more than the regular price goes on to.
  const isFull = endsDiscounts && (!isGift || isPromoted)
  if (
    line.sourceBillNo ||
    line.takesOver ||
    !(isPromoted || hasGivenPrice(line) || isFull) ||
    (isFull && !isPromoted && line.payPrice > line.retailPrice) ||
    (isGift && Number(line.presentFromSeq) > 0 && keepsGifts)
  )
    return line
  const { saleTypeID, typedPrice, heldPrice, isUpdatePrice, discount, isPositivePrice } = line
  const setAside: SetAside = {
    first: inFirst(line),
    second: inSecond(line),
    saleTypeID,
    typedPrice,
    heldPrice,
    isUpdatePrice,
    discount,
    isPositivePrice: !!isPositivePrice,
  }
  const plain = {
    ...line,
    ...firstSlot(),
    ...secondSlot(),
    swapProductQty: 0,
    typedPrice: undefined,
    heldPrice: undefined,
    isUpdatePrice: false,
    isPositivePrice: !!isPositivePrice || isFull,
    setAside,
    saleTypeID: isGift && line.activiteId > 0 ? sale.currentSalesType : saleTypeID,
  }
  return { ...plain, discount: isFull ? 1 : ownDiscount(plain) }
}

/** A line as it was. Its promotion is asked for again. */
function asBefore({ setAside, ...line }: CartLine): CartLine {
  const { first, second, discount, ...rest } = setAside as SetAside
  const before = { ...line, ...firstSlot(first), ...secondSlot(second), ...rest } as CartLine
  // A member may have come or gone since.
  return { ...before, discount: hasGivenPrice(before) ? discount : ownDiscount(before) }
}

/** What an exchange coupon asks for goods holds only with it. */
const ownPrice = (line: CartLine): CartLine =>
  line.saleTypeID === saleTypes.forCoupon && !line.isUpdatePrice && line.typedPrice !== undefined
    ? { ...line, typedPrice: undefined, saleTypeID: sale.currentSalesType }
    : line

/**
 * The lines as the coupons and gift cards in use now have them: without their promotions for as long as one sells them at
 * the regular price, and as they were afterwards; with the gifts of a coupon for as long as it is used.
 */
export function followCoupons(all: CartLine[]): CartLine[] {
  // What comes back keeps the prices of its order.
  if (sale.returnGoodsDatas) return all
  const isGiven = ({ giftCouponCode }: CartLine) =>
    !giftCouponCode || sale.membershipCoupon.some(({ couponCode }) => couponCode === giftCouponCode)
  const given = all.every(isGiven) ? all : all.filter(isGiven)
  const lines = sale.fanOrMembersExchangeCoupon ? given : given.map(ownPrice)
  const before = lines.some((line) => line.setAside)
    ? lines.map((line) => (line.setAside ? asBefore(line) : line))
    : lines
  if (!MemberPositivePriceCoupons()) return before
  const rules = regularPriceRules()
  return before.map((line) => atRegularPrice(line, rules))
}
