import { markRaw } from 'vue'
import { multiply } from '@/common/posArithmetic'
import { state } from '@/store'
import { sellsNow } from '../sale/change'
import { isLocked } from '../sale/checkout'
import { sale } from '../sale/state'
import { markAddOns } from './addOns'
import { withIds } from './lineIds'
import { askGiftsBack, withoutSurplusGifts } from './surplusGifts'
import { DigitalTypeParameters, ParameterHandle } from '../counter/parameters'
import { commodityCalculation, isSettled, lineMoney } from './price'
import { followCoupons } from './couponPrices'
import { shareSoldCoupon } from './couponShares'
import { goodsAreGone } from './goodsAreGone'
import { cart, isPromoted, order, salesWith, saleTypes, type CartLine, type Employee } from '../sale/sale'
import { totalsOf } from './totals'

/**
 * The one way to change the cart: lines are never written to, a new list with new lines in place of the changed ones
 * takes the old one's place. So a screen of 500 lines draws only those that changed, and a change that fails has
 * changed nothing.
 */
export function changeCart(change: (lines: CartLine[]) => CartLine[]) {
  const lines = withIds(markAddOns(shareSoldCoupon(withoutSurplusGifts(change(cart())))))
  if (!lines.length && cart().length) goodsAreGone()
  const { totalQuantity, totalSum, payamount, preferentialAmount } = totalsOf(lines)
  sale.commodityCollectionData = markRaw(lines)
  Object.assign(order(), { qty: totalQuantity, totalAmount: totalSum, payamount, preferentialAmount })
}

/** Totals and marks again, after something that the prices hang on has changed. */
export const totalCalculation = () => changeCart((lines) => lines)

/** Prices every line again, with the coupons that are in use now. */
export const calculation = () => changeCart((lines) => commodityCalculation(followCoupons(lines)))

const replaced = (lines: CartLine[], line: CartLine) =>
  lines.map((other) => (other.lineId === line.lineId ? line : other))

/**
 * The number for a new line: one above the last line's. Gifts stand behind the line they came with, so that the last need
 * not have the highest.
 */
export function nextSeq(lines: CartLine[]) {
  const taken = new Set(lines.map((line) => line.seq))
  let seq = (lines[lines.length - 1]?.seq ?? 0) + 1
  while (taken.has(seq)) seq++
  return seq
}

/** Each further piece is a line of its own. */
const isSeparate = ({ lotMgt }: Pick<CartLine, 'lotMgt'>) =>
  sale.currentSalesType === saleTypes.delivery ||
  (sale.currentSalesType === saleTypes.singlePieces && lotMgt) ||
  DigitalTypeParameters('SD0040') === 1

/** How to take back the quantities that no promotion has priced yet. */
export const unpriced: ((lines: CartLine[]) => CartLine[])[] = []

/** Takes back the quantities whose price nobody knows. Without any the cart stays: a change would ask for its prices at once. */
export const dropUnpriced = () => {
  if (unpriced.length) changeCart((lines) => unpriced.splice(0).reduceRight((kept, undo) => undo(kept), lines))
}

/** Copies of a line with one piece each, which have no codes of their own yet. */
function append(lines: CartLine[], line: CartLine, count: number, qty: 1 | -1) {
  for (let made = 0; made < count; made++) {
    const [copy] = commodityCalculation([
      { ...line, qty, isUpdatePrice: false, placedQty: 0, sdPosOrderUniqueDto: [], seq: nextSeq(lines) },
    ])
    lines = [...lines, copy]
  }
  return lines
}

/** A line with another quantity. What a promotion has priced costs as much a piece until its new price is there. */
export function withQty(line: CartLine, qty: number): CartLine {
  const [now] = commodityCalculation([{ ...line, qty, isUpdatePrice: false }])
  return isSettled(line) && !line.sourceBillNo ? { ...now, payamount: lineMoney(multiply(line.payPrice, qty)) } : now
}

function changeQty(line: CartLine, more: number, asNewLines: boolean) {
  if (isLocked()) return
  const before = new Set(cart().map(({ lineId }) => lineId))
  changeCart((lines) =>
    asNewLines
      ? append(lines, line, Math.abs(more), more > 0 ? 1 : -1)
      : replaced(lines, withQty(line, line.qty + more)),
  )
  if (!isPromoted(line)) return
  const added = new Set(
    cart()
      .map(({ lineId }) => lineId)
      .filter((id) => !before.has(id)),
  )
  const { qty, payamount, roundAmount, preferentialAmount } = line
  const asBefore = (now: CartLine): CartLine =>
    now.qty - more === qty ? { ...now, qty, payamount, roundAmount, preferentialAmount } : withQty(now, now.qty - more)
  unpriced.push((lines) =>
    asNewLines
      ? lines.filter(({ lineId }) => !added.has(lineId))
      : lines.map((now) => (now.lineId === line.lineId ? asBefore(now) : now)),
  )
}

/** Adds pieces to a line; of one that comes back, takes them off. What a group has agreed on stays on its line. */
export const addition = (line: CartLine, count: number) =>
  changeQty(line, count, line.qty > 0 && line.agreedQty === undefined && isSeparate(line))

/** Less of a line, down to one piece; of one that comes back, more, or with a negative count fewer. */
export function subtraction(line: CartLine, count: number) {
  if (line.qty !== 0 && line.qty !== 1) changeQty(line, -count, line.qty < 0 && count > 0 && isSeparate(line))
}

/** The last line is the one in hand: nobody has touched another. */
export const chooseLast = () => void (sale.commodityCollectionClick = cart()[cart().length - 1]?.lineId ?? '')

/** Takes a line out, with the gifts that came with it. */
export function removeLine(line: CartLine, salespersons: Employee[] = []) {
  if (isLocked()) return
  const gifts = cart().filter(
    (other) =>
      line.saleTypeID !== saleTypes.gift && other.saleTypeID === saleTypes.gift && other.presentFromSeq === line.seq,
  )
  changeCart((lines) => lines.filter((other) => other.lineId !== line.lineId && !gifts.includes(other)))
  askGiftsBack(gifts)
  if (!cart().some(({ lineId }) => lineId === sale.commodityCollectionClick)) chooseLast()
  // Returned lines keep the old order's salesperson, who doesn't become the one of this sale.
  const last = cart().findLast(({ sourceBillNo }) => !sourceBillNo)
  const seller = last && salespersons.find(({ id }) => id === last.employeeId)
  if (seller) sellsNow(seller)
}

/** Bought cheaper beside other goods: each piece is counted against what its promotion allows. */
export const isAddOn = ({ saleTypeID, activiteId }: Pick<CartLine, 'saleTypeID' | 'activiteId'>) =>
  saleTypeID === saleTypes.gift && activiteId > 0

const likeness = [
  'skuId',
  'batchNo',
  'productProperty',
  'saleTypeID',
  'activiteId',
  'activiteId1',
  'npBillNo',
  'npPrice',
  'retailPrice',
  'memberPrice',
  'typedPrice',
  'employeeId',
] as const
/** Whether a line is like these goods in all that makes a price: one more piece belongs to it. A promotion has put its own discount on the line. */
const isLike = (line: CartLine, goods: CartLine) =>
  !line.packageId &&
  !line.sourceBillNo &&
  !line.isUpdatePrice &&
  !isAddOn(goods) &&
  (line.giftCouponCode || '') === (goods.giftCouponCode || '') &&
  likeness.every((field) => line[field] === goods[field]) &&
  (isSettled(line) ? line.backupsDiscount === goods.backupsDiscount : line.discount === goods.discount)

/** Puts goods into the cart, and answers the line that they are in. */
export function collectionData(goods: CartLine): CartLine {
  const [line] = commodityCalculation([goods])
  let at = -1
  changeCart((lines) => {
    const isReturned = salesWith.returnedGoods.includes(sale.currentSalesType)
    const like = isSeparate(goods) || isReturned ? -1 : lines.findIndex((other) => isLike(other, line))
    if (like < 0) {
      at = lines.length
      return [...lines, { ...line, seq: nextSeq(lines) }]
    }
    at = like
    const known = lines[like]
    return replaced(lines, {
      ...withQty(known, known.qty + line.qty),
      sdPosOrderUniqueDto: [...known.sdPosOrderUniqueDto, ...line.sdPosOrderUniqueDto],
    })
  })
  sale.commodityCollectionClick = cart()[at].lineId
  return cart()[at]
}

/** Makes another employee the salesperson of all lines, but not of those that come back. */
export function changeSalesman(employee: Employee) {
  sale.salesmanBefore = null
  state.salesman = employee
  const { id: employeeId, employeeName } = employee
  changeCart((lines) =>
    lines.map((line): CartLine =>
      line.qty < 0 && line.sourceBillNo && !ParameterHandle('SD0205') ? line : { ...line, employeeId, employeeName },
    ),
  )
}
