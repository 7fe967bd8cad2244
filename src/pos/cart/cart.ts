import { markRaw } from 'vue'
import { patch } from '@/common'
import { add, multiply } from '@/common/posArithmetic'
import { state } from '@/store'
import { setOrderSalesman } from '../sale/change'
import { isLocked } from '../sale/checkout'
import { sale } from '../sale/state'
import { markAddOns } from './addOns'
import { withIds } from './lineIds'
import { askGiftsBack, withoutSurplusGifts } from './surplusGifts'
import { DigitalTypeParameters, ParameterHandle } from '../counter/parameters'
import { commodityCalculation, isPriceSettled, roundLineAmount } from './price'
import { followCoupons } from './couponPrices'
import { shareSoldCoupon } from './couponShares'
import { withoutMark } from './pieces'
import { clearOrderDetails } from './clearOrderDetails'
import { cart, isPromoted, order, salesWith, saleTypes, type CartLine, type Employee } from '../sale/sale'
import { totalsOf } from './totals'

/**
 * The only way to change the cart. Lines are never mutated: a new list replaces the old one, with new objects for the
 * changed lines. So a screen of 500 lines redraws only those that changed, and a change that fails has changed nothing.
 */
export function changeCart(change: (lines: CartLine[]) => CartLine[]) {
  const lines = withIds(markAddOns(shareSoldCoupon(withoutSurplusGifts(change(cart())))))
  if (!lines.length && cart().length) clearOrderDetails()
  const { totalQuantity, totalSum, payamount, preferentialAmount } = totalsOf(lines)
  sale.commodityCollectionData = markRaw(lines)
  patch(order(), { qty: totalQuantity, totalAmount: totalSum, payamount, preferentialAmount })
}

/** Updates totals and marks after a change to something that prices depend on. */
export const totalCalculation = () => changeCart((lines) => lines)

/** Prices every line again, with the coupons that are in use now. */
export const calculation = () => changeCart((lines) => commodityCalculation(followCoupons(lines)))

const replaced = (lines: CartLine[], line: CartLine) =>
  lines.map((other) => (other.lineId === line.lineId ? line : other))

/**
 * The number for a new line: one above the last line's, or the next free one. Gifts follow the line they came with, so
 * the last line may not have the highest number.
 */
export function nextSeq(lines: CartLine[]) {
  const taken = new Set(lines.map((line) => line.seq))
  let seq = (lines[lines.length - 1]?.seq ?? 0) + 1
  while (taken.has(seq)) seq++
  return seq
}

/** Whether each further piece becomes a line of its own. */
const isSeparate = ({ lotMgt }: Pick<CartLine, 'lotMgt'>) =>
  sale.currentSalesType === saleTypes.delivery ||
  (sale.currentSalesType === saleTypes.singlePieces && lotMgt) ||
  DigitalTypeParameters('SD0040') === 1

/** Functions that undo the quantity changes that no promotion has priced yet. */
export const unpriced: ((lines: CartLine[]) => CartLine[])[] = []

/**
 * Undoes the quantity changes whose price isn't known. Without any, the cart isn't touched: a change would request its
 * prices at once.
 */
export const dropUnpriced = () => {
  if (unpriced.length) changeCart((lines) => unpriced.splice(0).reduceRight((kept, undo) => undo(kept), lines))
}

/** A line whose pieces the kitchen has still to make, with the parts of a package. */
const unmade = (line: CartLine): CartLine => ({
  ...line,
  placedQty: 0,
  productProperty: withoutMark(line.productProperty),
  packageProductCollectionList: line.packageProductCollectionList?.map(unmade),
})

/** Copies of a line with one piece each, which have no codes of their own yet. */
function append(lines: CartLine[], line: CartLine, count: number, qty: 1 | -1) {
  for (let made = 0; made < count; made++) {
    const [copy] = commodityCalculation([
      { ...unmade(line), qty, isUpdatePrice: false, sdPosOrderUniqueDto: [], seq: nextSeq(lines) },
    ])
    lines = [...lines, copy]
  }
  return lines
}

/** A line with another quantity. If a promotion has priced it, the price per piece stays until the new one arrives. */
export function withQty(line: CartLine, qty: number): CartLine {
  const [now] = commodityCalculation([{ ...line, qty, isUpdatePrice: false }])
  return isPriceSettled(line) && !line.sourceBillNo
    ? { ...now, payamount: roundLineAmount(multiply(line.payPrice, qty)) }
    : now
}

function changeQty(line: CartLine, qtyChange: number, asNewLines: boolean) {
  if (isLocked()) return
  const lineIdsBefore = new Set(cart().map(({ lineId }) => lineId))
  changeCart((lines) =>
    asNewLines
      ? append(lines, line, Math.abs(qtyChange), qtyChange > 0 ? 1 : -1)
      : replaced(lines, withQty(line, line.qty + qtyChange)),
  )
  if (!isPromoted(line)) return
  const addedLineIds = new Set(
    cart()
      .map(({ lineId }) => lineId)
      .filter((id) => !lineIdsBefore.has(id)),
  )
  const { qty, payamount, roundAmount, preferentialAmount } = line
  const asBefore = (now: CartLine): CartLine =>
    now.qty - qtyChange === qty
      ? { ...now, qty, payamount, roundAmount, preferentialAmount }
      : withQty(now, now.qty - qtyChange)
  unpriced.push((lines) =>
    asNewLines
      ? lines.filter(({ lineId }) => !addedLineIds.has(lineId))
      : lines.map((now) => (now.lineId === line.lineId ? asBefore(now) : now)),
  )
}

/**
 * Adds pieces to a line. A returned line has a negative quantity, and then returns fewer. Goods agreed with a group
 * stay on one line.
 */
export const addition = (line: CartLine, count: number) =>
  changeQty(line, count, line.qty > 0 && line.agreedQty === undefined && isSeparate(line))

/** Takes pieces off a line, down to one. A returned line then returns more, or fewer if the count is negative. */
export function subtraction(line: CartLine, count: number) {
  if (line.qty !== 0 && line.qty !== 1) changeQty(line, -count, line.qty < 0 && count > 0 && isSeparate(line))
}

/** Selects the last line of the cart, until the cashier selects another. */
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
  if (seller) setOrderSalesman(seller)
}

/** Whether a line was bought cheaper beside other goods. Each piece counts towards what its promotion allows. */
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
/**
 * Whether a line matches these goods in all that affects the price, and so takes one more piece. A promotion's own
 * discount isn't compared.
 */
const isLike = (line: CartLine, goods: CartLine) =>
  !line.packageId &&
  !line.sourceBillNo &&
  !line.isUpdatePrice &&
  !isAddOn(goods) &&
  (line.giftCouponCode || '') === (goods.giftCouponCode || '') &&
  likeness.every((field) => line[field] === goods[field]) &&
  (isPriceSettled(line) ? line.backupsDiscount === goods.backupsDiscount : line.discount === goods.discount)

/** Adds goods to the cart, and returns their line. */
export function collectionData(goods: CartLine): CartLine {
  const [line] = commodityCalculation([goods])
  let at = -1
  changeCart((lines) => {
    const isReturned = salesWith.returnedGoods.includes(sale.currentSalesType)
    const likeIndex = isSeparate(goods) || isReturned ? -1 : lines.findIndex((other) => isLike(other, line))
    if (likeIndex < 0) {
      at = lines.length
      return [...lines, { ...line, seq: nextSeq(lines) }]
    }
    at = likeIndex
    const existingLine = lines[likeIndex]
    return replaced(lines, {
      ...withQty(existingLine, existingLine.qty + line.qty),
      ...(line.agreedQty && { agreedQty: add(existingLine.agreedQty ?? 0, line.agreedQty) }),
      sdPosOrderUniqueDto: [...existingLine.sdPosOrderUniqueDto, ...line.sdPosOrderUniqueDto],
    })
  })
  sale.commodityCollectionClick = cart()[at].lineId
  return cart()[at]
}

/** Sets the salesperson of all lines. Those returned from a known order keep theirs, unless `SD0205` is on. */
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
