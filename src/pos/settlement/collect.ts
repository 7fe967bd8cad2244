import { call, ServerError, type Translate } from '@/api'
import { mayBeDone } from '@/changes'
import { divide } from '@/common/posArithmetic'
import { kept } from '@/store'
import { mustBeSound } from './checks'
import { currencies, toBePaidAmount } from '../payment/money'
import { checkout } from '../sale/checkout'
import {
  isWalletKind,
  paymentOf,
  type OpenTrade,
  type Payment,
  type PaymentMethod,
  type WalletMethod,
  type WalletPayment,
} from '../sale/payment'
import { onDisk } from '../sale/onDisk'
import { keepSale } from '../sale/keepSale'
import { methods, till } from '../sale/sale'
import { logger } from '../counter/trace'
import { pollTrade } from './pollTrade'
import { JudgingConnectivity } from '../counter/terminal'
import { wholeCents } from './gateway'
import { giveBackUnused, wallets, type ServiceRefund, type Trade } from './wallets'

/** Where money is collected: the sale, or a service beside it. */
export interface Purse {
  money: { payments: Payment[]; trades: OpenTrade[] }
  due: () => number
  /** Stores both at once. */
  keep: () => void
  /** Throws a message if something is in the way, before the buyer pays. */
  mustBeSound: (t: Translate) => Promise<unknown>
  terminal: (payTypeId: number) => Promise<object>
  /** The number by which the gateway knows payments that belong to no sale. */
  paymentSource?: number
  /** What the wallet is told when a service is refunded. */
  refund?: (t: Translate) => ServiceRefund
}
export const saleMoney: Purse = {
  money: checkout,
  due: () => toBePaidAmount(),
  keep: () => keepSale(),
  mustBeSound: (t) => mustBeSound(t),
  terminal: JudgingConnectivity,
}

/** Stores what is known of a trade, in place of its last record. */
function note({ money, keep }: Purse, trade: OpenTrade) {
  money.trades = [...money.trades.filter(({ id }) => id !== trade.id), trade]
  keep()
  return trade
}
/** Removes a trade that has ended, or that the cashier knows to be unpaid. */
export function forgetTrade({ money, keep }: Purse, { id }: Pick<OpenTrade, 'id'>) {
  money.trades = money.trades.filter((other) => other.id !== id)
  keep()
}

/** A wallet's payment, as a payment of the till. */
export function asPayment(
  method: WalletMethod,
  { amount, out_Trade_No, trade_no, trade_Date, payTermType }: Omit<Trade, 'state'>,
): WalletPayment {
  const worth = divide(amount, 100)
  return {
    ...paymentOf(method, currencies()[0], worth, worth),
    payTypeid: method.payTypeid,
    isUnionManual: !out_Trade_No,
    out_trade_no: out_Trade_No,
    transNo: trade_no ?? '',
    trade_Date: trade_Date ?? '',
    payTermType: payTermType ?? '',
  }
}

/** Whether nothing is left to pay. A service is paid in one payment. */
export const isPaid = ({ money, due, refund }: Purse) => (refund ? money.payments.length > 0 : due() <= 0)

function takePayment({ money, keep }: Purse, method: WalletMethod, trade: Omit<Trade, 'state'>) {
  const payment = asPayment(method, trade)
  // Two requests may have been sent at once.
  if (hasTradeNumber(payment) && money.payments.some(isSame(payment))) return
  money.payments = [...money.payments, payment]
  keep()
  void onDisk()
}

/**
 * Records a payment that the buyer has made outside the till. If the till is waiting for this payment, it must neither
 * be refunded as late nor pay for another sale.
 */
export function enterByHand(purse: Purse, method: WalletMethod, amount: number, openTrade?: OpenTrade) {
  if (openTrade) forgetTrade(purse, openTrade)
  const { out_Trade_No = '', payTermType } = openTrade ?? {}
  takePayment(purse, method, { amount, out_Trade_No, payTermType })
}

/** The way to pay of a trade. Notes of earlier releases have its number alone. */
export const methodOf = ({ method, payTypeid, paymentId, paymentName }: OpenTrade): WalletMethod =>
  method ??
  methods()
    .filter(isWallet)
    .find(({ id }) => id === paymentId) ?? {
    id: paymentId,
    payTypeid,
    paymentName,
    paymentCode: '',
    currencyId: currencies()[0].id,
    currencyName: currencies()[0].currencyName,
  }

/** Takes a payment whose end was unknown until now. */
export function takeTrade(purse: Purse, openTrade: OpenTrade, trade: Trade) {
  takePayment(purse, methodOf(openTrade), { ...trade, out_Trade_No: openTrade.out_Trade_No })
  forgetTrade(purse, openTrade)
}

/** Payments that somebody waits for. */
const inHand = new Set<number>()
export const isInHand = ({ id }: OpenTrade) => inHand.has(id)

/** The last code that a wallet was asked to charge. Payment codes are never stored or logged. */
let chargedCode: string | undefined
/** Whether a buyer has shown this code to pay: a scanner that stands at the till may read it again once the sale is over. */
export const wasCharged = (code: string) => code === chargedCode

interface ChargeOptions {
  t: Translate
  signal: AbortSignal
  onWaiting: () => void
}

/**
 * Charges the wallet whose code was shown. Returns whether it has paid; if that isn't known, the trade stays open, and
 * the buyer is never charged again automatically. Amounts in cents.
 */
export async function chargeWallet(
  purse: Purse,
  method: WalletMethod,
  code: string,
  amount: number,
  { t, signal, onWaiting }: ChargeOptions,
): Promise<boolean> {
  const wallet = wallets[method.payTypeid]
  if (wallet.isForeign(code)) throw new ServerError(t('UnrecognizedPaymentCode', '无法识别的付款码'))
  // Money that was taken for a sale that can't be made would have to be refunded.
  const [terminal] = await Promise.all([purse.terminal(method.payTypeid), purse.mustBeSound(t)])
  const trace = logger.begin('扫码支付', { paymentName: method.paymentName, amount })
  const { paymentSource } = purse
  const due = purse.due()
  // An earlier payment may have come in since the amount was entered.
  if (amount > wholeCents(due)) throw new ServerError(t('CollectionToBePaid', '收款金额不能大于待付金额'))
  // The id is unique, so that a late answer isn't taken for the next customer's payment.
  const id = Math.random()
  const { payTypeid, id: paymentId, paymentName } = method
  let openTrade = note(purse, { id, payTypeid, paymentId, paymentName, method, amount, out_Trade_No: '' })
  let trade: Trade | undefined
  inHand.add(id)
  await onDisk()
  chargedCode = code
  try {
    trade = await wallet.submit(code, { amount, due, terminal })
    const { out_Trade_No, payTermType } = trade
    openTrade = note(purse, { ...openTrade, out_Trade_No, payTermType })
    if (trade.state === 'waiting') {
      onWaiting()
      trade = await pollTrade({
        signal,
        query: () => wallet.query(out_Trade_No, { due }, { payTermType, paymentSource }),
      })
    }
  } catch (error) {
    logger.error(trace, (error as Error).message)
    // A refused look-up says nothing about the payment.
    if (mayBeDone(error)) return false
    if (!openTrade.out_Trade_No) forgetTrade(purse, openTrade)
    throw error
  } finally {
    inHand.delete(id)
  }
  logger.end(trace)
  if (!trade) return false
  if (trade.state === 'failed') {
    forgetTrade(purse, openTrade)
    throw new ServerError(trade.message || t('PaymentFailed', '付款失败'))
  }
  // An earlier payment has arrived meanwhile and paid for everything. So this one stays open, and is refunded once the
  // sale has ended.
  if (isPaid(purse)) return true
  takePayment(purse, method, { ...trade, out_Trade_No: trade.out_Trade_No || openTrade.out_Trade_No })
  forgetTrade(purse, openTrade)
  return true
}

/** Whether an order was paid with this payment. */
export async function isUsed(outTradeNo: string) {
  const { ouId, shopId } = till()
  const answer = await call.get<unknown>('retailPort', 'SdPosOrder/GetPayOutBill', {
    outTradeNo,
    groupId: kept.USER_INFO.get()?.groupId,
    ouId,
    shopId,
  })
  // An empty result may also be an empty record, or a page without rows.
  return answer && typeof answer === 'object' ? Object.values(answer).flat().some(Boolean) : !!answer
}

const usedFault = (t: Translate) => new ServerError(t('MerchantOrderNumberUsed', '此商户订单号已被订单使用！'))

export async function mustBeUnused({ money }: Purse, number: string, t: Translate) {
  const isHere = money.payments.some((payment) => payment.out_trade_no === number)
  if (isHere || (await isUsed(number))) throw usedFault(t)
}

/** The till's note of a payment that is looked up: without the gateway's number it is known by its amount. */
export const openTradeOf = ({ money }: Purse, method: WalletMethod, number: string, amount: number) =>
  money.trades.find((trade) => trade.out_Trade_No === number) ??
  money.trades.find((trade) => !trade.out_Trade_No && trade.paymentId === method.id && trade.amount === amount)

/** Takes a payment that was made already, by the number that the gateway gave it. Throws when it can't pay this sale. */
export async function enterByNumber(
  purse: Purse,
  method: WalletMethod,
  number: string,
  amount: number,
  t: Translate,
  payTermType = '',
) {
  await mustBeUnused(purse, number, t)
  const { paymentSource } = purse
  const due = purse.due()
  const openTrade = openTradeOf(purse, method, number, amount)
  const trade = await wallets[method.payTypeid].query(
    number,
    { due },
    { isLater: true, payTermType: openTrade?.payTermType || payTermType, paymentSource },
  )
  if (trade.state !== 'paid') {
    if (trade.state === 'failed' && openTrade?.out_Trade_No) forgetTrade(purse, openTrade)
    throw new ServerError(t('SupplementaryEntryFailed', '补录失败'))
  }
  if (trade.amount !== amount) {
    const [entered, expected] = [divide(trade.amount, 100), divide(amount, 100)]
    throw new ServerError(t('aaaaa', '补录金额:{0},不等于应收金额:{1}', entered, expected))
  }
  takePayment(purse, method, { ...trade, out_Trade_No: number })
  if (openTrade) forgetTrade(purse, openTrade)
}

/** A payment as its wallet knows it. */
export const asTrade = ({
  payTypeid,
  paymentId,
  paymentName,
  amount,
  out_trade_no,
  payTermType,
  trade_Date,
}: WalletPayment) => ({
  payTypeid,
  paymentId: Number(paymentId),
  paymentName,
  amount: wholeCents(amount),
  out_Trade_No: out_trade_no,
  payTermType: String(payTermType ?? ''),
  trade_Date: String(trade_Date ?? ''),
})

/** Money that a wallet has paid into this sale. */
export const hasTradeNumber = (payment: Payment): payment is WalletPayment => !!payment.out_trade_no
const isSame =
  ({ out_trade_no }: WalletPayment) =>
  (other: Payment) =>
    other.out_trade_no === out_trade_no

/**
 * Refunds a wallet's payment that no order has used. If another till has entered the payment by its number while this
 * one was off, the payment is only removed here, because it pays there.
 */
export async function giveBack({ money, keep, refund }: Purse, payment: WalletPayment, t: Translate) {
  const service = refund?.(t)
  const replace = (...now: Payment[]) => {
    money.payments = money.payments.flatMap((other) => (isSame(payment)(other) ? now : [other]))
    keep()
  }
  if (!service && (await isUsed(payment.out_trade_no))) {
    replace()
    throw usedFault(t)
  }
  replace({ ...payment, goesBack: true })
  await onDisk()
  try {
    await giveBackUnused(asTrade(payment), service)
    replace()
  } catch (error) {
    if (mayBeDone(error))
      throw new ServerError(t('refundUnanswered', '没有收到退款结果，请看顾客手机是否已退款'), undefined, 'unknown')
    replace(payment)
    throw error
  }
}

/** Removes a payment whose refund the buyer's phone shows. */
export function dropRefundedPayment({ money, keep }: Purse, payment: WalletPayment) {
  money.payments = money.payments.filter((other) => !isSame(payment)(other))
  keep()
}

/** The ways to take a wallet's payment: 1 the buyer's code, 2 a payment made before, 3 by hand. */
export const scanModes = (rule: number) => (rule > 1 ? [1, 2, 3] : [1, 2])
export const isWallet = (method: PaymentMethod): method is WalletMethod => isWalletKind(method.payTypeid)
