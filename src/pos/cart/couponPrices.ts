import { sale } from '../sale/state'
import { ownDiscount } from '../members/memberPrice'
import { isRegular, MemberPositivePriceCoupons } from './positivePrice'
import { firstSlot, inFirst, inSecond, secondSlot, type Activity } from '../promotions/activity'
import { saleTypes, type CartLine } from '../sale/sale'

/** The promotions that a line had before a coupon sold it at the regular price. */
export interface SetAside {
  first?: Activity
  second?: Activity
  saleTypeID: number
}

/** The gifts of promotions stay beside a fan's coupon; any other has them paid for. */
const keepsGifts = () => ![...sale.membershipCoupon, ...sale.marketCoupon].some(isRegular)

function atRegularPrice(line: CartLine): CartLine {
  const isGift = line.saleTypeID === saleTypes.gift
  const isPriced = line.activiteId > 0 || line.activiteId1 > 0 || line.isUpdatePrice
  if (line.sourceBillNo || line.takesOver || !isPriced || (isGift && Number(line.presentFromSeq) > 0 && keepsGifts()))
    return line
  const setAside: SetAside = { first: inFirst(line), second: inSecond(line), saleTypeID: line.saleTypeID }
  const plain = {
    ...line,
    ...firstSlot(),
    ...secondSlot(),
    swapProductQty: 0,
    typedPrice: undefined,
    isUpdatePrice: false,
    setAside,
    saleTypeID: isGift && line.activiteId > 0 ? sale.currentSalesType : line.saleTypeID,
  }
  return { ...plain, discount: ownDiscount(plain) }
}

/** Its promotion is asked for again. */
function promotedAgain({ setAside, ...line }: CartLine): CartLine {
  const { first, second, saleTypeID } = setAside as SetAside
  return { ...line, ...firstSlot(first), ...secondSlot(second), saleTypeID } as CartLine
}

/** What an exchange coupon asks for goods holds only with it. */
const ownPrice = (line: CartLine): CartLine =>
  line.saleTypeID === saleTypes.forCoupon && !line.isUpdatePrice && line.typedPrice !== undefined
    ? { ...line, typedPrice: undefined, saleTypeID: sale.currentSalesType }
    : line

/**
 * The lines as the coupons in use now have them: without their promotions for as long as one sells them at the regular
 * price, and with them afterwards; with the gifts of a coupon for as long as it is used.
 */
export function followCoupons(all: CartLine[]): CartLine[] {
  // What comes back keeps the prices of its order.
  if (sale.returnGoodsDatas) return all
  const isGiven = ({ giftCouponCode }: CartLine) =>
    !giftCouponCode || sale.membershipCoupon.some(({ couponCode }) => couponCode === giftCouponCode)
  const given = all.every(isGiven) ? all : all.filter(isGiven)
  const lines = sale.fanOrMembersExchangeCoupon ? given : given.map(ownPrice)
  if (MemberPositivePriceCoupons()) return lines.map(atRegularPrice)
  return lines.some((line) => line.setAside) ? lines.map((line) => (line.setAside ? promotedAgain(line) : line)) : lines
}
