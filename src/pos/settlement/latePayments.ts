import { shallowRef } from 'vue'
import { isRefusal } from '@/changes'
import { divide } from '@/common/posArithmetic'
import { ServerError, type Translate } from '@/api'
import { dialogs, toast, withLoading } from '@/platform'
import { checkout } from '../sale/checkout'
import type { OpenTrade, Payment, WalletMethod, WalletPayment } from '../sale/payment'
import { onDisk } from '../sale/onDisk'
import { storedForShop } from '../sale/storedForShop'
import { useTillTexts } from '../counter/texts'
import {
  asTrade,
  enterByHand,
  enterByNumber,
  forgetTrade,
  isInHand,
  isPaid,
  isUsed,
  saleMoney,
  takeTrade,
  type Purse,
} from './collect'
import { wholeCents } from './gateway'
import { giveBackUnused, wallets, type ServiceRefund, type Trade } from './wallets'

/**
 * A wallet's payment that no sale needs any more: it is looked up until its result is known, and refunded if it was
 * paid. This assumes that the gateway reports a result for each some day: else it stays on the cashier's page forever.
 */
export interface LatePayment extends OpenTrade {
  /**
   * open: the buyer may still pay. goesBack: a refund was requested, without an answer. returned: the buyer has the
   * money. stuck: somebody must look after it.
   */
  stage: 'open' | 'goesBack' | 'returned' | 'stuck'
  why?: string
  trade_Date?: string
  /** When the payment's sale ended without it. */
  since: number
  /** A second request to give the money back was refused: the first may have done it. */
  mayBeBack?: boolean
  paymentSource?: number
  service?: ServiceRefund
}

const storageOfShop = () => storedForShop<LatePayment>('latePayments:')

/** The late payments of this shop that this device has asked for. */
export const latePayments = shallowRef<LatePayment[]>([])
/** Where they are stored: an answer may still arrive after another group has signed in. */
let storedPayments: ReturnType<typeof storageOfShop> | undefined
function keep(payments: LatePayment[]) {
  latePayments.value = payments
  storedPayments ??= storageOfShop()
  storedPayments.set(payments.length ? payments : undefined)
}
const isSame = (one: LatePayment, other: LatePayment) => one.since === other.since && one.id === other.id
const change = (late: LatePayment, more: Partial<LatePayment>) =>
  keep(latePayments.value.map((other) => (isSame(other, late) ? { ...other, ...more } : other)))
/** Removes a payment once a user has read how it ended, or has dealt with it. */
export const forgetLatePayment = (late: LatePayment) => keep(latePayments.value.filter((other) => !isSame(other, late)))

type Left = Omit<LatePayment, 'id' | 'since'>
function add({ refund, paymentSource }: Purse, openPayments: Left[]) {
  const since = Date.now()
  const service = refund?.(useTillTexts())
  keep([...latePayments.value, ...openPayments.map((late, id) => ({ ...late, id, since, service, paymentSource }))])
}

/**
 * Takes over the open payments of a sale or service that ends without them: those that may still be paid, and refunds
 * without an answer.
 */
export function leaveOpenPayments(purse: Purse) {
  const { money, keep: keepMoney } = purse
  const isGoing = (payment: Payment): payment is WalletPayment => !!payment.goesBack
  const openPayments = [
    ...money.trades.map((trade) => ({ ...trade, stage: trade.out_Trade_No ? ('open' as const) : ('stuck' as const) })),
    ...money.payments.filter(isGoing).map((payment) => ({ ...asTrade(payment), stage: 'goesBack' as const })),
  ]
  if (!openPayments.length) return
  add(purse, openPayments)
  money.trades = []
  money.payments = money.payments.filter((payment) => !isGoing(payment))
  keepMoney()
  void lookAfterPayments()
}

/**
 * The buyer's phone shows no payment. One that is made after all is refunded, unless it has arrived while the cashier
 * looked.
 */
export function dropUnpaidTrade(purse: Purse, trade: OpenTrade) {
  if (!purse.money.trades.some(({ id }) => id === trade.id)) return
  if (trade.out_Trade_No) add(purse, [{ ...trade, stage: 'open' }])
  forgetTrade(purse, trade)
}

/** The numbers of payments that somebody is entering: they are about to pay, and must not go back meanwhile. */
const beingEntered = new Set<string>()

/** Enters a payment that was made already. If the till was about to refund it, it no longer does. */
export async function enterEarlierPayment(
  purse: Purse,
  method: WalletMethod,
  number: string,
  amount: number,
  t: Translate,
  payTermType?: string,
) {
  const late = latePayments.value.find(({ out_Trade_No }) => out_Trade_No === number)
  if (late && ['goesBack', 'returned'].includes(late.stage))
    throw new ServerError(t('paymentGoesBack', '这笔付款正在退回顾客，或已经退回'))
  beingEntered.add(number)
  try {
    await enterByNumber(purse, method, number, amount, t, payTermType)
    if (late) forgetLatePayment(late)
  } finally {
    beingEntered.delete(number)
  }
}

const ask = ({ payTypeid, out_Trade_No, payTermType, amount }: OpenTrade, paymentSource?: number) =>
  wallets[payTypeid].query(out_Trade_No, { due: divide(amount, 100) }, { payTermType, paymentSource })

/** Gives back what was paid after all. A wallet gives back no more than it has taken, so asking for all of it once more is safe. */
async function follow(late: LatePayment) {
  const { out_Trade_No: number, stage, service } = late
  const tradeNow = await ask(late, late.paymentSource)
  if (tradeNow.state === 'waiting') return
  if (tradeNow.state === 'failed')
    return stage === 'goesBack' ? change(late, { stage: 'returned' }) : forgetLatePayment(late)
  if (await isUsed(number)) return forgetLatePayment(late)
  // The payment is used by now, or is about to be.
  if (beingEntered.has(number) || !latePayments.value.some((other) => isSame(other, late))) return
  change(late, { stage: 'goesBack' })
  await onDisk()
  try {
    await giveBackUnused({ ...late, trade_Date: late.trade_Date || tradeNow.trade_Date }, service)
    change(late, { stage: 'returned' })
  } catch (error) {
    if (isRefusal(error))
      change(late, { stage: 'stuck', why: (error as Error).message, mayBeBack: stage === 'goesBack' })
  }
}

const hasOrder = ({ money }: Purse) => money === checkout && !!checkout.order

/** A payment that is still waited for has come: it pays, if there is anything left to pay. */
function takeArrivedPayment(purse: Purse, trade: OpenTrade, tradeNow: Trade) {
  if (!purse.money.trades.includes(trade) || hasOrder(purse) || isPaid(purse)) return
  if (trade.amount > wholeCents(purse.due())) return
  const t = useTillTexts()
  takeTrade(purse, trade, tradeNow)
  toast(t('paymentArrived', '已收到{0} {1}', trade.paymentName, divide(trade.amount, 100)))
}
async function followOpen(purse: Purse, trade: OpenTrade) {
  const tradeNow = await ask(trade, purse.paymentSource)
  if (tradeNow.state === 'paid' && !(await isUsed(trade.out_Trade_No))) takeArrivedPayment(purse, trade, tradeNow)
  if (tradeNow.state === 'failed' && !hasOrder(purse) && purse.money.trades.includes(trade)) forgetTrade(purse, trade)
  return tradeNow.state
}

const inPeace = (looks: Promise<unknown>[]) => Promise.all(looks.map((look) => look.catch(() => {})))
/** Looks up once the payments that a sale or a service is still waiting for. */
const lookAfterOpen = (purse: Purse) =>
  inPeace(
    hasOrder(purse)
      ? []
      : purse.money.trades
          .filter((trade) => trade.out_Trade_No && !isInHand(trade))
          .map((trade) => followOpen(purse, trade)),
  )

let isLooking = false
/** Looks up once all payments whose result isn't known. Without a network they wait. */
export async function lookAfterPayments() {
  // The till may have been opened just now, by another group.
  storedPayments = storageOfShop()
  latePayments.value = storedPayments.get() ?? []
  if (isLooking) return
  isLooking = true
  const late = latePayments.value.filter(({ stage }) => stage === 'open' || stage === 'goesBack')
  await Promise.all([lookAfterOpen(saleMoney), inPeace(late.map(follow))])
  isLooking = false
}

/** A cashier waits no longer (ms) for what a wallet says. */
const patience = 5000
const askWallet = <T>(t: Translate, answer: () => Promise<T>) =>
  withLoading(t('checkingPayment', '正在核对支付结果'), () =>
    Promise.race([answer(), new Promise<undefined>((resolve) => setTimeout(resolve, patience))]),
  )

/** What the cashier does about payments without a result: `WalletPayments.vue` has the buttons. */
export const unansweredPaymentText = (t: Translate) =>
  t('walletMayHavePaid', '扫码付款还没有结果。顾客没付款，点“没有付款”；已付款，点“查结果”。')

/**
 * Whether another payment may be taken. An unanswered one is looked up first, and may turn out to be paid; else the
 * cashier has to agree, so that nobody is charged twice by accident.
 */
export async function mayTakeAnother(purse: Purse, t: Translate) {
  const { money } = purse
  if (!money.trades.length) return true
  const before = money.payments.length
  const hasCome = () => money.payments.length > before
  await askWallet(t, () => lookAfterOpen(purse))
  if (hasCome()) return false
  const isSure =
    !money.trades.length ||
    (await dialogs.destroy(
      // A payment without a number can't be refunded automatically.
      money.trades.every(({ out_Trade_No }) => out_Trade_No)
        ? t('chargeAgainSafely', '上一笔支付还没有结果，顾客如已付款会自动退回。确定再收一次？')
        : t('chargeAgain', '上一笔支付还没有结果，顾客可能已经付款。确定再收一次？'),
      t('chargeAgainButton', '再收一次'),
    ))
  // The payment may have come while the question was open.
  return isSure && !hasCome()
}

/**
 * Records a payment that the cashier has seen. If the till is waiting for just that amount and the wallet gives no
 * answer, it is the same payment. If the wallet says that nothing is paid yet, the buyer has paid in another way.
 * Unless the cashier looks at one of them (`shown`), all that match are looked up, and the paid one counts.
 */
export async function enterSeenPayment(
  purse: Purse,
  method: WalletMethod,
  amount: number,
  t: Translate,
  shown?: OpenTrade,
) {
  const all = purse.money.trades.filter((trade) => trade.paymentId === method.id && trade.amount === amount)
  const fitting = all.filter(({ id }) => id === shown?.id)
  const candidates = fitting.length ? fitting : all
  const states = new Map<OpenTrade, Trade['state']>()
  const look = async (trade: OpenTrade) => void states.set(trade, await followOpen(purse, trade))
  const numberedTrades = candidates.filter(({ out_Trade_No }) => out_Trade_No)
  if (numberedTrades.length) await askWallet(t, () => inPeace(numberedTrades.map(look)))
  if ([...states.values()].includes('paid')) return
  // If several have no answer, the last one is the one that the buyer was just asked for.
  const unanswered = candidates.filter((trade) => !states.has(trade))
  enterByHand(purse, method, amount, unanswered[unanswered.length - 1])
}
