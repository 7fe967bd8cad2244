import { add, subtract } from '@/common/posArithmetic'
import { changeAmount, payable, toBePaidAmount } from '@/pos/payment'
import { checkout, isWrittenOff, order, type Payment } from '@/pos/sale'
import type { Translate } from '@/api'

const isSame = (one: Payment, other: Payment) =>
  one.paymentId === other.paymentId && one.sourceSeq === other.sourceSeq && one.balanceNumber === other.balanceNumber
const ofReturn = () => checkout.payments.filter((payment) => payment.ofReturn)

/** The payments of a sold order that pay for goods the customer takes. */
export const putToGoods = () => ofReturn().filter(({ amount }) => amount > 0)

/** The payments of a sold order that go back the way they came. */
export const goesBack = () =>
  ofReturn().flatMap((payment) => {
    const used = putToGoods()
      .filter((other) => isSame(payment, other))
      .reduce((sum, { amount }) => sum + amount, 0)
    const amount = subtract(-payment.amount, used)
    return payment.amount < 0 && amount > 0 ? [{ ...payment, amount }] : []
  })

const isSettledRefund = () => Number(order().payamount) < 0 && toBePaidAmount() === 0

/** The payment by which all the money goes back, if there is just one. The page then needs no list. */
export function onlyWayBack() {
  const [way, ...others] = [
    ...goesBack(),
    ...checkout.payments
      .filter(({ ofReturn: isOld, amount }) => !isOld && amount < 0)
      .map((payment): Payment => ({ ...payment, amount: -payment.amount })),
  ]
  return isSettledRefund() && way && !others.length && !putToGoods().length && !way.insteadOf && !isWrittenOff(way)
    ? way
    : undefined
}

/** The result of the payment, once nothing is due any more. */
export function outcome(t: Translate) {
  const way = onlyWayBack()
  if (way) return { text: t('goesBackTo', '退回{0}', way.paymentName), amount: way.amount }
  if (isSettledRefund())
    return {
      text: t('givenBack', '退回'),
      amount:
        goesBack()
          .filter((payment) => !isWrittenOff(payment))
          .reduce((sum, { amount }) => add(sum, amount), 0) || -payable(),
    }
  return changeAmount() > 0
    ? { text: t('change', '找零'), amount: changeAmount() }
    : { text: t('allReceived', '已收齐'), amount: payable() }
}
