import { add, subtract } from '@/common/posArithmetic'
import { isWalletKind, paymentKinds, walletKinds } from '../sale/payment'
import type { SourcePayment } from './soldOrder'

const { storedValue, giftCard, shoppingCredit, cash, coupons, points } = paymentKinds

/** Cents that the shop gave up stand beside the cash, as a payment without a method. */
export const wasWrittenOff = ({ payTypeId, paymentId }: Pick<SourcePayment, 'payTypeId' | 'paymentId'>) =>
  payTypeId === cash && !Number(paymentId)

/** The order in which payments are used for a refund, by kind. */
const moneyOrder = [...walletKinds, storedValue, giftCard, shoppingCredit]
function rank(line: SourcePayment) {
  // Amounts that were written off come last: nobody has paid them.
  if (wasWrittenOff(line)) return 100
  if (line.payTypeId === cash) return 99
  return moneyOrder.indexOf(line.payTypeId) < 0 ? 50 : moneyOrder.indexOf(line.payTypeId)
}

/** Coupons, points and cards for one use are no money: they pay before it, and go back as what they were. */
export const isBenefit = ({ payTypeId, isOneOff }: Pick<SourcePayment, 'payTypeId' | 'isOneOff'>) =>
  [...coupons, points].includes(payTypeId) || (payTypeId === giftCard && !!isOneOff)

const sameness = [
  'payTypeId',
  'paymentId',
  'currencyOperator',
  'depositRespondCode',
  'outTradeNo',
  'balanceNumber',
  'seq',
] as const
const summed = ['orgAmount', 'returnAmount', 'amount', 'payNum', 'dischargeIntegral'] as const

/** Merges the parts of each payment into one line. */
const merged = (payments: SourcePayment[]) =>
  payments.reduce<SourcePayment[]>((lines, payment) => {
    const at = lines.findIndex((line) => sameness.every((field) => (line[field] ?? '') === (payment[field] ?? '')))
    if (at < 0) return [...lines, payment]
    const sums = Object.fromEntries(
      summed.map((field) => [field, add(Number(lines[at][field]) || 0, Number(payment[field]) || 0)]),
    )
    return lines.map((line, index) => (index === at ? { ...line, ...sums } : line))
  }, [])

export interface Split {
  /** Payments that are refunded to the customer. */
  refund: SourcePayment[]
  /** Payments for goods that the customer keeps or takes instead. */
  servePurpose: SourcePayment[]
  /** The part of a coupon that is worth more than the goods: nobody gets it. */
  deduction: number
}

interface Question {
  payments: SourcePayment[]
  /** The worth of the returned goods. */
  returned: number
  /** The worth of the goods that are sold in the same order. */
  sold: number
  /** The benefit can pay for goods once more. */
  holds: (payment: SourcePayment) => boolean
  /** Other goods of the order aren't returned. Nor are its coupons, if the other payments cover the returned goods. */
  isPart?: boolean
}

/** Divides a sold order's payments for a return: `returnAmount` is the part of each that is used. */
export function sourceCollectionMethod({
  payments,
  returned: returnedWorth,
  sold: soldWorth,
  holds,
  isPart,
}: Question): Split {
  const lines = merged(payments).filter(({ amount }) => amount > 0)
  // Coupons pay first, because their unused rest is lost, while that of points and cards isn't.
  const isCoupon = ({ payTypeId }: SourcePayment) => coupons.includes(payTypeId)
  const pointsAndCards = lines.filter((line) => isBenefit(line) && !isCoupon(line))
  const money = lines
    .filter((line) => !isBenefit(line))
    .sort((one, other) => rank(one) - rank(other) || other.amount - one.amount)
  const split: Split = { refund: [], servePurpose: [], deduction: 0 }
  let openAmount = returnedWorth
  let dueForGoods = soldWorth
  /** Takes the open amount from a payment. It pays for goods first, if it may. */
  function take(line: SourcePayment, serves: boolean) {
    const takenAmount = Math.min(line.amount, openAmount)
    if (takenAmount <= 0) return
    openAmount = subtract(openAmount, takenAmount)
    const servedAmount = serves ? Math.min(takenAmount, dueForGoods) : 0
    dueForGoods = subtract(dueForGoods, servedAmount)
    if (servedAmount) split.servePurpose.push({ ...line, returnAmount: servedAmount })
    const refundAmount = subtract(takenAmount, servedAmount)
    if (!refundAmount) return
    split.refund.push({ ...line, returnAmount: refundAmount })
    if (isCoupon(line) && servedAmount) split.deduction = add(split.deduction, refundAmount)
  }
  const withoutCoupons = [...money, ...pointsAndCards]
  // A coupon that pays for both parts would be free again as soon as one of them comes back: it goes whole, or not at all.
  const leavesCoupons = isPart && withoutCoupons.reduce((sum, { amount }) => add(sum, amount), 0) >= returnedWorth
  for (const line of leavesCoupons ? withoutCoupons : [...lines.filter(isCoupon), ...pointsAndCards, ...money])
    take(line, !isBenefit(line) || (soldWorth > 0 && holds(line)))
  return split
}

interface Account {
  payTypeId: number
  payPlatformId: number
  merchantNo?: string
  subMerchantNo?: string
}
const platforms = [5, 16, 18, 19]

/** A wallet's payment can only be refunded through the account that took it. */
export function returnsToAccount(line: SourcePayment, accounts: Account[]) {
  const isBound =
    isWalletKind(line.payTypeId) &&
    platforms.includes(line.payPlatformId ?? 0) &&
    !!line.merchantNo &&
    !!line.subMerchantNo
  if (!isBound) return true
  return accounts.some(
    (account) =>
      account.payTypeId === line.payTypeId &&
      platforms.includes(account.payPlatformId) &&
      account.merchantNo === line.merchantNo &&
      account.subMerchantNo === line.subMerchantNo,
  )
}
