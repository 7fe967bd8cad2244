import { AMONTDECIMAL } from '@/common'
import { add, subtract } from '@/common/posArithmetic'
import { state } from '@/store'
import { benefitPayments } from '../members/benefits'
import { checkout } from '../sale/checkout'
import { DigitalTypeParameters } from '../counter/parameters'
import { order } from '../sale/sale'
import { postage } from '../delivery/consignee'
import { inBase, inCurrency } from './convert'
import {
  isWrittenOff,
  paymentKinds,
  paymentOf,
  writtenOff,
  type Currency,
  type Payment,
  type PaymentMethod,
} from '../sale/payment'

export const currencies = () => state.currentShopAllCurrency
/** The currency of a payment, where it isn't the shop's own: its terminal gives back dollars for dollars. */
export const foreignCurrency = ({ currencyId }: Pick<Payment, 'currencyId'>) =>
  currencies().find(({ id }, at) => at && id === currencyId)

/** The part of the sale that a payment settles: of cash, all but the change. */
export const settledBy = ({ amount, changeBaseCurrency = 0 }: Payment) => subtract(amount, changeBaseCurrency)

/** The payments that count. One with a requested refund no longer does, whether or not the buyer has the money yet. */
const paying = () => checkout.payments.filter(({ goesBack }) => !goesBack)

/** All payments that count: points and coupons first, then money. */
export const allPayments = () => [...benefitPayments(), ...paying()]

const sumOf = (payments: Payment[]) => payments.reduce((sum, payment) => add(sum, settledBy(payment)), 0)
export const collected = () => sumOf(allPayments())
/** The money that was collected, without points and coupons. */
export const collectedMoney = () => sumOf(paying())

/** What the customer owes in all: for the goods, and for their delivery. */
export const payable = () => add(Number(order().payamount), postage())

/**
 * What the customer has to pay in money, after points and coupons. Those of a sold order are among the payments, and
 * are subtracted, too.
 */
export const due = () =>
  checkout.payments
    .filter(({ ofReturn, payTypeid }) => ofReturn && [...paymentKinds.coupons, paymentKinds.points].includes(payTypeid))
    .reduce((sum, { amount }) => subtract(sum, amount), subtract(payable(), subtract(collected(), collectedMoney())))

/** The money that the shop gets for the sale: all that is due, without the cents that were given up. */
export const payableInCoins = () =>
  checkout.payments
    .filter((payment) => isWrittenOff(payment) && !payment.ofReturn)
    .reduce((sum, { amount }) => subtract(sum, amount), due())

/** What the customer still has to pay. */
export const toBePaidAmount = () => subtract(payable(), collected())

/** The change that the customer got, in all. */
export const changeAmount = () =>
  checkout.payments.reduce((sum, { changeBaseCurrency = 0 }) => add(sum, changeBaseCurrency), 0)

/** Entered for a method by hand, and so replaced by what is entered next. What a wallet has paid stays. */
const belongsTo = (method: PaymentMethod) => (payment: Payment) =>
  !payment.ofReturn &&
  !payment.out_trade_no &&
  (payment.paymentId === method.id || (isCash(method) && isWrittenOff(payment)))

/** What is due without an earlier payment by the same method, which a new one replaces. */
export const dueFor = (method: PaymentMethod) =>
  checkout.payments.filter(belongsTo(method)).reduce((sum, payment) => add(sum, settledBy(payment)), toBePaidAmount())

function replace(method: PaymentMethod, ...payments: Payment[]) {
  const isEarlier = belongsTo(method)
  checkout.payments = [...checkout.payments.filter((other) => !isEarlier(other)), ...payments]
}

/** Pays money back to the customer, but no more than is due. */
function payBack(method: PaymentMethod, currency: Currency, amount: number) {
  const due = dueFor(method)
  const dueInCurrency = inCurrency(due, currency)
  const given = Math.max(-Math.abs(amount), dueInCurrency)
  replace(method, paymentOf(method, currency, given === dueInCurrency ? due : inBase(given, due, currency), given))
}

/** Cents below the currency's smallest coin, where the shop gives them up. */
export function AutomaticErasureCashReceipts(due: number, { fixExrateValue, faceValues }: Currency) {
  const coins = (faceValues ?? []).filter((value) => value > 0)
  if (DigitalTypeParameters('SD0112') !== 1 || (fixExrateValue ?? 1) !== 1 || !coins.length || due <= 0) return 0
  const coin = Math.min(...coins)
  // Rounded first: 0.3 / 0.1 is a little less than 3.
  const count = Math.floor(Number((due / coin).toFixed(6)))
  return Number(AMONTDECIMAL(due - count * coin, 2))
}

/**
 * Takes cash: what goes beyond the amount due is change, in the shop's own money. 0 takes the earlier cash back.
 * Cash in another currency counts what it is worth.
 */
export function returnCollectionAmount(method: PaymentMethod, currency: Currency, amount: number) {
  if (!amount) return replace(method)
  const due = dueFor(method)
  if (due < 0) return payBack(method, currency, amount)
  const erasedAmount = AutomaticErasureCashReceipts(due, currency)
  const remaining = subtract(due, erasedAmount)
  // The other payments have left less than the smallest coin.
  if (erasedAmount && !remaining) return replace(method, writtenOff(method, currency, erasedAmount))
  const baseAmount = inBase(amount, remaining, currency)
  const changeBaseCurrency = Math.max(0, subtract(baseAmount, remaining))
  const payment = {
    ...paymentOf(method, currency, baseAmount, amount),
    changeBaseCurrency,
    changeSettlementCurrency: changeBaseCurrency && inCurrency(changeBaseCurrency, currency),
  }
  replace(
    method,
    payment,
    ...(erasedAmount && baseAmount >= remaining ? [writtenOff(method, currency, erasedAmount)] : []),
  )
}

/** Enters a payment by another method. Returns false if it is more than is due. 0 removes the earlier payment. */
export function returnOtherPayAmount(method: PaymentMethod, currency: Currency, amount: number) {
  const due = dueFor(method)
  if (amount && due < 0) return (payBack(method, currency, amount), true)
  if (amount > inCurrency(due, currency)) return false
  replace(method, ...(amount ? [paymentOf(method, currency, inBase(amount, due, currency), amount)] : []))
  return true
}

export const isCash = ({ payTypeid }: { payTypeid: number }) => payTypeid === paymentKinds.cash
