import { groupPurchase } from '../bills/groupPurchase'
import { billsOf } from '../engine/bills'
import { parameters } from '../engine/parameters'
import { money, total } from '../engine/views'
import { gifts } from '../memberSystem/couponGoods'
import { fanCoupons } from '../memberSystem/outsideCoupons'
import { members } from '../memberSystem/people'
import type { Fields } from '../service'
import { giftsOf } from '../till/gifts'
import { tillGoods } from '../till/goods'
import type { Order } from '../till/orders'
import { promotions } from '../till/promotions/activities'
import { lineStep } from '../till/rounding'
import { groupSale } from '../till/saleTypes'
import { isPricedByHand } from '../till/sentOrder'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'

/** One piece that a customer has, at the lowest price that anybody could ask for it. */
interface Piece {
  productId: number
  skuId: number
  price: number
}

/** Groups each sale with its later returns and exchanges. */
export function visits(all: Order[]) {
  const visitsByBill = new Map<string, Order[]>()
  for (const order of all) {
    const source = order.detailList.find(({ sourceBillNo }) => sourceBillNo)?.sourceBillNo as string | undefined
    const known = [...visitsByBill.values()].find((visit) => visit.some(({ billCode }) => billCode === source))
    if (known) known.push(order)
    else visitsByBill.set(order.billCode, [order])
  }
  return [...visitsByBill.values()]
}

export const isSold = ({ qty }: Fields) => Number(qty) > 0

/** Pieces of a sold line that are still with the customer. */
export const keptOf = (visit: Order[], { billCode }: Order, line: Fields) =>
  Number(line.qty) +
  total(
    visit
      .flatMap(({ detailList }) => detailList)
      .filter((other) => !isSold(other) && other.sourceBillNo === billCode && other.sourceSeq === line.seq),
    'qty',
  )

export const couponsOf = (visit: Order[]) => [
  ...new Map(
    visit.flatMap(({ couponList }) => (couponList ?? []) as Fields[]).map((coupon) => [coupon.couponCode, coupon]),
  ).values(),
]

/** What a group has agreed on, as a part of the retail price. */
function groupDiscount(world: World, { saleTypeId, grouponReqId }: Order) {
  if (Number(saleTypeId) !== groupSale) return 1
  const agreed = billsOf(world, groupPurchase).find(({ id }) => id === Number(grouponReqId))
  return Math.min(
    Number(agreed?.grouponDiscount) || 1,
    ...(agreed?.lines ?? []).map(({ discount }) => Number(discount)),
  )
}

/** Ignores what is given only once: coupons, gifts, and money off a whole order. */
function lowestPrice(world: World, visit: Order[], skuId: unknown, discount: number) {
  const { productId, retailPrice, npPrice } = tillGoods(catalogue(world).sku(skuId))
  const soldLines = visit
    .flatMap(({ detailList }) => detailList)
    .filter((line) => isSold(line) && line.productId === productId)
  const price = Math.min(retailPrice, npPrice) * discount
  const offers = promotions(world).filter(
    (one) => one.productIds?.includes(productId) && one.price && (one.fromPieces ?? 0) <= total(soldLines, 'qty'),
  )
  return Math.min(price, ...offers.map((one) => one.price!(price)))
}

/** Lowers the dearest of these pieces to a price, as often as the offer allows. */
function giveOnce(pieces: Piece[], times: number, fits: (piece: Piece) => boolean, price = 0) {
  const dearest = pieces.filter((piece) => fits(piece) && piece.price > price)
  dearest.sort((one, other) => other.price - one.price)
  for (const piece of dearest.slice(0, times)) piece.price = price
}

/** The lowest possible price of the pieces that the customer of these orders still has. */
function leastWorth(world: World, visit: Order[]) {
  const cards = members(world).filter(({ cardCode }) => visit.some(({ mbCardCode }) => mbCardCode === cardCode))
  const memberDiscount = Math.min(1, ...cards.map(({ discount }) => discount))
  const piecesOfOrders = visit.map((order) => {
    const discount = Math.min(memberDiscount, groupDiscount(world, order))
    return order.detailList.filter(isSold).flatMap((line) => {
      const skuId = Number(line.skuId ?? line.skuID)
      const { productId } = catalogue(world).sku(skuId)
      return Array.from({ length: Math.max(0, keptOf(visit, order, line)) }, (): Piece => {
        return { productId, skuId, price: lowestPrice(world, visit, skuId, discount) }
      })
    })
  })
  const pieces = piecesOfOrders.flat()
  for (const { skuId } of [...pieces])
    for (const gift of giftsOf(world, { skuIds: [skuId] }))
      giveOnce(pieces, gift.qty, ({ productId }) => productId === gift.productId)
  const coupons = couponsOf(visit)
  const giftSkuIds = new Set(gifts(world).map(({ skuId }) => skuId))
  for (const { isGift, giftQty } of coupons)
    if (isGift) giveOnce(pieces, Number(giftQty) || 1, ({ skuId }) => giftSkuIds.has(skuId))
  for (const { exchange, productIds } of promotions(world))
    for (const offer of exchange ?? [])
      giveOnce(
        pieces,
        // A promotion of the whole order gives one piece for each order.
        productIds ? pieces.filter(({ productId }) => productIds.includes(productId)).length : piecesOfOrders.length,
        ({ productId }) => productId === offer.productId,
        offer.price,
      )
  for (const { couponCode } of coupons) {
    const memberCoupon = members(world)
      .flatMap((member) => member.coupons)
      .find((coupon) => coupon.couponCode === couponCode)
    if (memberCoupon?.exchangeProductMax)
      giveOnce(pieces, memberCoupon.exchangeProductMax, ({ productId }) => productId === memberCoupon.productId, 9.9)
  }

  const sum = total(pieces, 'price')
  const orderDiscountAmounts = piecesOfOrders.map((orderPieces) =>
    Math.max(
      0,
      ...promotions(world).map(({ threshold }) =>
        threshold ? Math.min(threshold.less, (total(orderPieces, 'price') * threshold.less) / threshold.from) : 0,
      ),
    ),
  )
  const discountCoupons = [...members(world).flatMap((member) => member.coupons), ...fanCoupons(world)].filter(
    ({ couponCode, couponTypeid }) => couponTypeid === 2 && coupons.some((coupon) => coupon.couponCode === couponCode),
  )
  const couponDiscountAmounts = discountCoupons.map(({ couponCode, discount = 1 }) => {
    const first = visit.find((order) => couponsOf([order]).some((coupon) => coupon.couponCode === couponCode))!
    const retailAmount = first.detailList
      .filter(isSold)
      .reduce((all, { retailPrice, qty }) => all + Number(retailPrice) * Number(qty), 0)
    return (1 - discount) * Math.min(sum, retailAmount)
  })
  return (
    sum -
    orderDiscountAmounts.reduce((all, less) => all + less, 0) -
    couponDiscountAmounts.reduce((all, less) => all + less, 0)
  )
}

/** Prices that a cashier has typed, and returns without their order, are the cashier's responsibility. */
const isByHand = (world: World, order: Order) =>
  isPricedByHand(world, order) ||
  order.detailList.some((line) => line.isUpdatePrice || line.packageId || (!isSold(line) && !line.sourceBillNo))

/** After any returns and exchanges, what a customer has is worth no more than what was paid for it. */
export function unpaidGoods(world: World, all: Order[]): string[] {
  return visits(all)
    .filter((visit) => !visit.some((order) => isByHand(world, order)))
    .flatMap((visit) => {
      const paid = money(visit.reduce((sum, { payamount }) => sum + Number(payamount), 0))
      const worth = money(leastWorth(world, visit))
      // A member's price is rounded to ten cents, and each line as the chain wants it.
      const rounding =
        (0.05 + lineStep(world)) *
        visit.flatMap(({ detailList }) => detailList).reduce((sum, { qty }) => sum + Math.abs(qty), 0)
      const totalsRounding = Number(parameters(world).SD0027) < 2 ? visit.length : 0
      return worth > paid + rounding + totalsRounding
        ? [`${visit.map(({ billCode }) => billCode).join(', ')}: goods for at least ${worth} were had for ${paid}`]
        : []
    })
}

/** A coupon serves one customer once. It can be used again when the customer keeps nothing of what it gave. */
export function usedTwice(all: Order[]): string[] {
  const inForce = visits(all).flatMap((visit) =>
    couponsOf(visit)
      .filter(({ couponCode, isGift }) =>
        visit.some((order) =>
          order.detailList.some(
            (line) =>
              isSold(line) &&
              couponsOf([order]).some((coupon) => coupon.couponCode === couponCode) &&
              (!isGift || line.giftCouponCode === couponCode) &&
              keptOf(visit, order, line) > 0,
          ),
        ),
      )
      .filter(({ couponCode }) => {
        const payments = visit.flatMap(({ scPayList }) => scPayList.filter((one) => one.balanceNumber === couponCode))
        return !payments.length || total(payments, 'amount') > 0
      })
      .map(({ couponCode }) => String(couponCode)),
  )
  return inForce.filter((code, at) => inForce.indexOf(code) < at).map((code) => `coupon ${code} was used for two sales`)
}
