import type { Translate } from '@/api'
import { add, divide, multiply, subtract } from '@/common/posArithmetic'
import { CheakPayFastPayDetailInfo } from '../counter/terminal'
import { currencies } from '../payment/money'
import { inCurrency } from '../payment/convert'
import { paymentKinds, paymentOf, writtenOff, type Payment } from '../sale/payment'
import { methods } from '../sale/sale'
import type { SourcePayment } from './soldOrder'
import { isBenefit, returnsToAccount, wasWrittenOff, type Split } from './sourcePayments'

/** Fields that say where a payment came from, and so where its money goes. */
const account = [
  'payPlatformId',
  'merchantNo',
  'subMerchantNo',
  'outTradeNo',
  'payTermType',
  'depositRespondCode',
  'balanceNumber',
  'isOneOff',
] as const

const wayOf = (kind: number) =>
  methods().find(({ payTypeid, currencyId }) => payTypeid === kind && currencyId === currencies()[0].id)
/** How money goes back by hand: in cash, where the shop takes any. */
export const wayByHand = () => paymentKinds.typed.map(wayOf).find(Boolean)
/** There is one wherever it is needed: `wayBackFault` has made sure of that. */
const cash = () => wayByHand()!

const rateOf = ({ payRate, currencyOperator }: SourcePayment) => ({
  fixExrateValue: Number(payRate) || 1,
  exrateModeValue: currencyOperator || '*',
})

/** Converts a part of a payment into what it was paid with: points, or another currency at the rate of that day. */
function partOf(line: SourcePayment, amount: number) {
  const paid = line.orgAmount || line.amount
  if (line.payTypeId === paymentKinds.points)
    return Math.round(divide(multiply(Number(line.dischargeIntegral) || 0, amount), paid))
  const rate = rateOf(line)
  const worth = inCurrency(amount, { ...currencies()[0], ...rate })
  const all = rate.fixExrateValue === 1 ? 0 : Number(line.payNum)
  return all ? (amount >= paid ? all : Math.min(worth, all)) : worth
}

/** What is paid back now, after earlier refunds: parts are rounded, and the last one takes what is left. */
function ownNumber(line: SourcePayment, amount: number) {
  const gone = subtract(line.orgAmount || line.amount, line.amount)
  const number = subtract(partOf(line, add(gone, Math.abs(amount))), partOf(line, gone))
  return amount < 0 ? -number : number
}

/** How a payment of the returned order was made. A way to pay that this shop doesn't list keeps its name, and counts as cash does. */
function methodOf({ paymentId, currencyId, currencyName }: SourcePayment) {
  const id = Number(paymentId) || 0
  const [ownCurrency] = currencies()
  return (
    methods().find((method) => method.id === id) ?? {
      ...wayByHand(),
      id,
      paymentCode: '',
      currencyId: currencyId || ownCurrency.id,
      currencyName: currencyName || ownCurrency.currencyName,
    }
  )
}

/** Part of a payment of the returned order, as a payment of this one. Cash is always the shop's own. */
function asPayment(line: SourcePayment, amount: number): Payment {
  const ofReturn = { sourceSeq: line.seq, ofReturn: true }
  if (wasWrittenOff(line)) return { ...writtenOff(cash(), currencies()[0], amount), ...ofReturn }
  if (line.payTypeId === paymentKinds.cash)
    return { ...paymentOf(cash(), currencies()[0], amount, amount), ...ofReturn }
  const method = { ...methodOf(line), payTypeid: line.payTypeId, paymentName: line.paymentName }
  return {
    ...paymentOf(method, { ...currencies()[0], ...rateOf(line) }, amount, ownNumber(line, amount)),
    ...Object.fromEntries(account.flatMap((name) => (line[name] === undefined ? [] : [[name, line[name]]]))),
    ...ofReturn,
  }
}

/**
 * Whether a payment can be refunded to where it came from. For a wallet's payment, the shop must have the merchant account
 * (`refundFault`).
 */
const returns = (line: SourcePayment) =>
  line.payTypeId === paymentKinds.cash ||
  isBenefit(line) ||
  returnsToAccount(line, CheakPayFastPayDetailInfo.now() ?? [])

const isSame = (one: SourcePayment, other: SourcePayment) =>
  one.payTypeId === other.payTypeId &&
  one.paymentId === other.paymentId &&
  one.seq === other.seq &&
  one.balanceNumber === other.balanceNumber

/**
 * The payments of a return. The sold order's payments are taken back as negative amounts. What still pays for goods is added
 * as a positive amount, so that a later return finds it. All are new payments, without the sale's change and reservations.
 * What can't be refunded to its account is refunded in cash.
 */
export function paymentsOfReturn({ refund, servePurpose }: Split): Payment[] {
  const toAccount = refund.filter(returns)
  const served = (line: SourcePayment) =>
    servePurpose.filter((other) => isSame(line, other)).reduce((sum, { returnAmount }) => add(sum, returnAmount), 0)
  return [
    ...toAccount.map((line) => asPayment(line, -add(line.returnAmount, served(line)))),
    ...refund
      .filter((line) => !returns(line))
      .map((line) => ({
        ...paymentOf(cash(), currencies()[0], -line.returnAmount, -line.returnAmount),
        sourceSeq: line.seq,
        ofReturn: true,
        insteadOf: line.paymentName,
      })),
    ...servePurpose
      .filter((line) => !toAccount.some((other) => isSame(line, other)))
      .map((line) => asPayment(line, -line.returnAmount)),
    ...servePurpose.map((line) => asPayment(line, line.returnAmount)),
  ]
}

/** A shop without cash, whose counter stands in a mall, may have no way to give this back. */
export const wayBackFault = ({ refund }: Split, t: Translate) =>
  !wayByHand() && refund.some((line) => line.payTypeId === paymentKinds.cash || !returns(line))
    ? t('noWayBack', '本店没有可以退款的收款方式，请联系管理员')
    : undefined
