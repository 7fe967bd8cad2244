import { parameters } from '../engine/parameters'
import { money, total } from '../engine/views'
import { balances } from '../memberSystem/cards'
import { belowTerms } from '../memberSystem/couponTerms'
import { fanCoupons, vouchers } from '../memberSystem/outsideCoupons'
import { members } from '../memberSystem/people'
import type { Fields } from '../service'
import { postageOf } from '../till/cloudStock'
import type { Order } from '../till/orders'
import { benefitPayTypes } from '../till/returns'
import { couponSale, sizeExchange } from '../till/saleTypes'
import type { World } from '../world'
import { couponsOf, isSold, keptOf, visits } from './unpaidGoods'

/** Whether the customer still has anything of a line: its pieces, or the other sizes that replaced them. */
function hasStill(visit: Order[], order: Order, line: Fields): boolean {
  if (keptOf(visit, order, line) > 0) return true
  const tookItBack = ({ detailList }: Order) =>
    detailList.some(
      (other) => !isSold(other) && other.sourceBillNo === order.billCode && Number(other.sourceSeq) === line.seq,
    )
  return visit
    .filter((other) => Number(other.saleTypeId) === sizeExchange && tookItBack(other))
    .some((other) => other.detailList.some((size) => isSold(size) && hasStill(visit, other, size)))
}

/** Goods that a coupon gave away or made cheaper. */
const isByCoupon = (line: Fields, { couponCode, couponTypeid, isGift }: Fields) =>
  isGift
    ? line.giftCouponCode === couponCode
    : couponTypeid === 3
      ? line.saleTypeID === couponSale
      : Number(line.couponDiscount ?? 1) < 1

/**
 * Whether a customer keeps what a coupon gave: an amount that it paid, or goods that it made cheaper. Undefined if only
 * other goods are left.
 */
function isHad(visit: Order[], code: string): boolean | undefined {
  const payments = visit.flatMap(({ scPayList }) => scPayList.filter(({ balanceNumber }) => balanceNumber === code))
  if (payments.length) return money(total(payments, 'amount')) > 0
  const soldLines = visit.flatMap((order) =>
    couponsOf([order])
      .filter(({ couponCode }) => couponCode === code)
      .flatMap((coupon) => order.detailList.filter(isSold).map((line) => ({ order, line, coupon }))),
  )
  const keptLines = soldLines.filter(({ order, line }) => hasStill(visit, order, line))
  return keptLines.some(({ line, coupon }) => isByCoupon(line, coupon)) || (keptLines.length ? undefined : false)
}

/** A coupon or voucher that has given something is used up, and one that has given nothing is free. */
export function wrongCouponStates(world: World, all: Order[]): string[] {
  const allVisits = visits(all)
  const allCoupons = [...members(world).flatMap(({ coupons }) => coupons), ...fanCoupons(world), ...vouchers(world)]
  return allCoupons.flatMap(({ couponCode, couponName, used = false }) => {
    const had = allVisits.map((visit) => isHad(visit, couponCode))
    if (had.includes(true)) return used ? [] : [`${couponName} ${couponCode} is free, and a customer has what it gave`]
    return used && !had.includes(undefined)
      ? [`${couponName} ${couponCode} is used up, and nobody has anything of it`]
      : []
  })
}

/** Finds coupons that were used for fewer goods than they require, which costs the shop their amount. */
export const unearnedCoupons = (world: World, all: Order[]): string[] =>
  all.flatMap((order) =>
    belowTerms(world, order).map((name) => `${order.billCode}: ${name} was used for less than it wants`),
  )

/** Money that a customer pays, less refunds. Coupons, points and single-use cards don't count. */
const moneyOf = (world: World, { scPayList }: Order) => {
  const oneOff = balances(world).filter(({ isDisposable }) => isDisposable)
  return total(
    scPayList.filter(
      ({ payTypeId, balanceNumber }) =>
        !benefitPayTypes.includes(Number(payTypeId)) && !oneOff.some(({ code }) => code === balanceNumber),
    ),
    'amount',
  )
}

/**
 * The amount paid by coupons that require a larger sum than is left. The customer gets these coupons back, and pays
 * money instead.
 */
function endedCouponsAmount(world: World, order: Order) {
  // In some chains a coupon pays for one order alone.
  const paysOnce = parameters(world).SD0045 === '0'
  if (Number(order.saleTypeId) === sizeExchange && !paysOnce) return 0
  const soldLines = order.detailList.filter((line) => isSold(line) && Number(line.payamount))
  const [amountLeft, piecesLeft] = [total(soldLines, 'payamount'), total(soldLines, 'qty')]
  const allCoupons: Fields[] = [
    ...members(world).flatMap(({ coupons }) => coupons),
    ...fanCoupons(world),
    ...vouchers(world),
  ]
  const ended = allCoupons.filter(
    ({ expdAmount = 0, expdQty = 0 }) => paysOnce || (expdAmount ? expdAmount > amountLeft : expdQty > piecesLeft),
  )
  return -total(
    order.scPayList.filter(
      ({ amount, balanceNumber }) => amount < 0 && ended.some(({ couponCode }) => couponCode === balanceNumber),
    ),
    'amount',
  )
}

/**
 * Finds exchanges in which a customer pays again for goods that were kept. New goods are only paid for as far as they
 * cost more.
 */
export const paysAgain = (world: World, all: Order[]): string[] =>
  all
    .filter(({ detailList }) => detailList.some((line) => !isSold(line) && line.sourceBillNo))
    .flatMap((order) => {
      const due = Math.max(0, Number(order.payamount)) + postageOf(order) + endedCouponsAmount(world, order)
      const paid = money(moneyOf(world, order) - due)
      return paid > 0 ? [`${order.billCode}: the customer has paid ${paid} for goods that were paid for`] : []
    })
