import { add, subtract } from '@/common/posArithmetic'
import { changeAmount, due, foreignCurrency, settledBy, toBePaidAmount } from '@/pos/payment'
import { isBenefit } from '@/pos/returns'
import { checkout, isWrittenOff, order, paymentKinds, type Payment } from '@/pos/sale'
import type { Translate } from '@/api'

const isSame = (one: Payment, other: Payment) =>
  one.paymentId === other.paymentId && one.sourceSeq === other.sourceSeq && one.balanceNumber === other.balanceNumber
const ofReturn = () => checkout.payments.filter((payment) => payment.ofReturn)

/** The payments of a sold order that pay for goods the customer takes. */
export const reusedPayments = () => ofReturn().filter(({ amount }) => amount > 0)

const isPlainCash = (payment: Payment) =>
  payment.payTypeid === paymentKinds.cash && !payment.insteadOf && !isWrittenOff(payment)

/** Cash is paid out in one sum, however often it was paid: an exchanged order also has the cash of its first sale. */
function cashInOne(payments: Payment[]) {
  const first = payments.find(isPlainCash)
  const sum = payments.filter(isPlainCash).reduce((all, { amount }) => add(all, amount), 0)
  return payments.flatMap((payment) =>
    payment === first ? [{ ...payment, amount: sum, payNum: sum }] : isPlainCash(payment) ? [] : [payment],
  )
}

/** The payments of a sold order that go back the way they came. */
export const paymentsGoingBack = () =>
  cashInOne(
    ofReturn().flatMap((payment) => {
      const used = reusedPayments().filter((other) => isSame(payment, other))
      const rest = (field: 'amount' | 'payNum') =>
        used.reduce((sum, other) => subtract(sum, other[field]), -payment[field])
      const amount = rest('amount')
      return payment.amount < 0 && amount > 0 ? [{ ...payment, amount, payNum: rest('payNum') }] : []
    }),
  )

/** Amounts that the shop wrote off aren't paid out, nor is the rest of a coupon that pays for a part of the goods. */
export const isNotPaidOut = (payment: Payment) =>
  isWrittenOff(payment) ||
  (paymentKinds.coupons.includes(payment.payTypeid) && reusedPayments().some((other) => isSame(payment, other)))

/** A returned coupon may have been worth more than the goods: the customer has paid the difference. */
const paidNow = () =>
  checkout.payments.reduce((sum, payment) => (payment.ofReturn ? sum : add(sum, settledBy(payment))), 0)

const isSettledRefund = () => Number(order().payamount) < 0 && toBePaidAmount() === 0 && paidNow() <= 0

/** All ways in which something goes back: those of the sold order, and those that the cashier has entered. */
const waysBack = () => [
  ...paymentsGoingBack(),
  ...checkout.payments
    .filter(({ ofReturn: isOld, amount }) => !isOld && amount < 0)
    .map((payment): Payment => ({ ...payment, amount: -payment.amount })),
]

/** The payment by which all the money goes back, if there is just one. The page then needs no list. */
export function onlyWayBack() {
  const [way, ...others] = waysBack()
  const isPlain = way && !way.insteadOf && !isWrittenOff(way) && !foreignCurrency(way)
  return isSettledRefund() && isPlain && !others.length && !reusedPayments().length ? way : undefined
}

/** Points, coupons and cards for one use are the customer's again: nobody counts out money for them. */
const isMoney = (payment: Payment) =>
  !isWrittenOff(payment) && !isBenefit({ payTypeId: payment.payTypeid, isOneOff: payment.isOneOff })

/** The result of the payment, once nothing is due any more. */
export function outcome(t: Translate) {
  const way = onlyWayBack()
  if (way) return { text: t('goesBackTo', '退回{0}', way.paymentName), amount: way.amount }
  if (isSettledRefund())
    return {
      text: t('givenBack', '退回'),
      amount: waysBack()
        .filter(isMoney)
        .reduce((sum, { amount }) => add(sum, amount), 0),
    }
  return changeAmount() > 0
    ? { text: t('changeGiven', '找零'), amount: changeAmount() }
    : { text: t('allReceived', '已收齐'), amount: due() }
}
