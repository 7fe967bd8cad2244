import { AMONTDECIMAL } from '@/common'
import { add, subtract, multiply } from '@/common/posArithmetic'
import { couponDiscount } from './benefitKinds'
import { sale } from '../sale/state'
import { DigitalTypeParameters, organisationNumber } from '../counter/parameters'
import { saleTypes, type CartLine } from '../sale/sale'

/** Rounds an amount of a line. */
export const roundLineAmount = (amount: number) =>
  Number(AMONTDECIMAL(amount, DigitalTypeParameters('SD0028'), DigitalTypeParameters('SD0025')))

/** Rounds an amount of the order. */
export const roundOrderAmount = (amount: number) =>
  AMONTDECIMAL(amount, DigitalTypeParameters('SD0027'), DigitalTypeParameters('SD0026')) ?? amount

const factors = ['discount', 'couponDiscount', 'jointDiscount', 'negotiatedDiscount', 'memberDiscount'] as const

/** The price before the line's own discounts. */
function basePrice(line: CartLine, paysMemberPrice: boolean) {
  if (line.isPositivePrice) return line.retailPrice
  if (line.npBillNo) return line.npPrice
  return paysMemberPrice && line.memberPrice > 0 ? line.memberPrice : line.retailPrice
}

const isFree = (line: CartLine) => line.saleTypeID === saleTypes.gift && !line.activiteId
/** Whether the price is already set, by a promotion or by the order whose goods are returned. */
export const isPriceSettled = (line: CartLine) =>
  !!line.sourceBillNo ||
  !!line.takesOver ||
  (line.activiteId > 0 && !!line.matchRule) ||
  (line.activiteId1 > 0 && !!line.matchRule1)

/** Whether somebody has typed the line's price, or it was on hold with it. An exchange coupon's price isn't one of these. */
export const hasGivenPrice = ({ typedPrice, heldPrice, isUpdatePrice, saleTypeID }: CartLine) =>
  !!isUpdatePrice || heldPrice !== undefined || (typedPrice !== undefined && saleTypeID !== saleTypes.forCoupon)

/**
 * Whether a coupon that takes a part off each price makes this line cheaper. A promotion decides that for its own
 * lines.
 */
export const takesDiscount = (line: CartLine) =>
  !line.sourceBillNo && (isPriceSettled(line) ? !!line.isDiscountCoupon : !line.isPositivePrice && !isFree(line))

function unitPrice(line: CartLine, paysMemberPrice: boolean) {
  if (isFree(line)) return 0
  const given = line.typedPrice ?? line.heldPrice
  if (given !== undefined) return multiply(given, line.couponDiscount)
  const discounts = line.isPositivePrice
    ? 1
    : factors.reduce((product, factor) => multiply(product, line[factor] ?? 1), 1)
  return multiply(basePrice(line, paysMemberPrice), discounts)
}

export interface PriceRules {
  /** Whether the sale has a member, and the chain has member prices. */
  paysMemberPrice: boolean
  round: (amount: number) => number
}

/**
 * Splits a package's amount between its parts in proportion to their retail prices. The last part takes the rounding
 * difference.
 */
function splitBetweenParts(line: CartLine, round: PriceRules['round']): CartLine {
  const parts = line.packageProductCollectionList!.map((part) => ({ ...part, qty: line.qty }))
  const worth = (part: CartLine) => multiply(part.retailPrice, part.qty)
  const totalWorth = parts.reduce((sum, part) => add(sum, worth(part)), 0)
  let remainingAmount = line.payamount
  const packageProductCollectionList = parts.map((part, at) => {
    const payamount =
      at === parts.length - 1
        ? remainingAmount
        : round(multiply(line.payamount, totalWorth ? worth(part) / totalWorth : 1 / parts.length))
    remainingAmount = subtract(remainingAmount, payamount)
    return {
      ...part,
      payamount,
      payPrice: part.qty ? round(payamount / part.qty) : 0,
      preferentialAmount: round(subtract(Math.abs(worth(part)), Math.abs(payamount))),
    }
  })
  return { ...line, packageProductCollectionList }
}

/** A line with its amounts, from its prices, quantity and discounts. */
export function priced(line: CartLine, rules: PriceRules): CartLine {
  if (isPriceSettled(line)) return line
  const pricedLine = pricedAlone(line, rules)
  return line.packageProductCollectionList?.length ? splitBetweenParts(pricedLine, rules.round) : pricedLine
}

function pricedAlone(line: CartLine, { paysMemberPrice, round }: PriceRules): CartLine {
  const exact = multiply(unitPrice(line, paysMemberPrice), line.qty)
  const payamount = round(exact)
  return {
    ...line,
    payamount,
    payPrice: line.qty ? round(payamount / line.qty) : 0,
    roundAmount: Number((exact - payamount).toFixed(10)),
    preferentialAmount: round(Math.abs(multiply(line.retailPrice, line.qty)) - Math.abs(payamount)),
  }
}

/** Prices these lines again, and returns them. The cart stays as it is. */
export function commodityCalculation(lines: CartLine[]) {
  const rules = {
    paysMemberPrice: !!sale.memberDetail && [1, 2].includes(organisationNumber('SD0041')),
    round: roundLineAmount,
  }
  // In an exchange, how far the coupon reaches depends on the whole cart: see `shareSoldCoupon`.
  if (sale.returnGoodsDatas) return lines.map((line) => priced(line, rules))
  const discount = couponDiscount()
  return lines.map((line) => priced(line.sourceBillNo ? line : { ...line, couponDiscount: discount }, rules))
}
