import { shallowRef } from 'vue'
import { isOpen } from '@/changes'
import { except as divide } from '@/common/posArithmetic'
import type { Translate } from '@/api'
import { dialogs, storedFamily, toast, withLoading } from '@/platform'
import { checkout, toBePaidAmount } from '../money/checkout'
import type { Payment } from '../money/payment'
import { onDisk } from '../sale/onDisk'
import { till } from '../sale/sale'
import { useTillTexts } from '../counter/texts'
import {
  forgetTrade,
  isInHand,
  isUsed,
  saleMoney,
  takeTrade,
  type OpenTrade,
  type Purse,
  type ServiceRefund,
} from './collect'
import { giveBackService } from './serviceRefund'
import { wallets, type Trade } from './wallets'

/** A wallet's payment that no sale counts on: asked about until its end is known, and given back if it was paid. */
export interface LatePayment extends OpenTrade {
  /** open: the buyer may still pay. goesBack: it was asked to go back, without an answer. returned: the buyer has it. stuck: somebody must look after it. */
  stage: 'open' | 'goesBack' | 'returned' | 'stuck'
  why?: string
  trade_Date?: string
  /** When its sale ended without it. */
  since: number
  service?: ServiceRefund
}

const kept = storedFamily<LatePayment[]>('latePayments:', { in: 'large', until: 'removed' })
const ofCounter = () => kept.of(String(till().counterId))

/** Those of this counter. */
export const latePayments = shallowRef<LatePayment[]>([])
/** Where they were read: an answer may still come when another group has signed in. */
let own: ReturnType<typeof ofCounter> | undefined
function keep(now: LatePayment[]) {
  latePayments.value = now
  own ??= ofCounter()
  own.set(now.length ? now : undefined)
}
const change = (late: LatePayment, more: Partial<LatePayment>) =>
  keep(
    latePayments.value.map((other) =>
      other.since === late.since && other.id === late.id ? { ...other, ...more } : other,
    ),
  )
/** Somebody has read how it ended, or has seen to it. */
export const forgetLatePayment = (late: LatePayment) =>
  keep(latePayments.value.filter((other) => other.since !== late.since || other.id !== late.id))

const lateOf = ({
  payTypeid,
  paymentId,
  paymentName,
  amount,
  out_trade_no,
  payTermType,
  trade_Date,
}: Payment): Omit<LatePayment, 'id' | 'since'> => ({
  stage: 'goesBack',
  payTypeid,
  paymentId: Number(paymentId),
  paymentName,
  amount: Math.round(amount * 100),
  out_Trade_No: String(out_trade_no),
  payTermType: String(payTermType ?? ''),
  trade_Date: String(trade_Date ?? ''),
})

/** A sale or service ends without these: what may still be paid, and what was asked to go back without an answer. */
export function leaveOpenPayments({ money, keep: keepMoney, refund } = saleMoney) {
  const isGoing = (payment: Payment) => !!payment.goesBack
  const left = [
    ...money.trades.map((trade) => ({ ...trade, stage: trade.out_Trade_No ? ('open' as const) : ('stuck' as const) })),
    ...money.payments.filter(isGoing).map(lateOf),
  ]
  if (!left.length) return
  const since = Date.now()
  const service = refund?.(useTillTexts())
  keep([...latePayments.value, ...left.map((late, id) => ({ ...late, id, since, service }))])
  money.trades = []
  money.payments = money.payments.filter((payment) => !isGoing(payment))
  keepMoney()
  void lookAfterPayments()
}

const ask = ({ payTypeid, out_Trade_No, payTermType, amount }: OpenTrade) =>
  wallets[payTypeid].query(out_Trade_No, { due: divide(amount, 100) }, { payTermType })

/** Gives back what was paid after all. A wallet gives back no more than it has taken, so asking for all of it once more is safe. */
async function follow(late: LatePayment) {
  const { payTypeid, out_Trade_No: number, payTermType, amount, stage, service } = late
  const now = await ask(late)
  if (now.state === 'waiting') return
  if (now.state === 'failed')
    return stage === 'goesBack' ? change(late, { stage: 'returned' }) : forgetLatePayment(late)
  if (stage === 'open' && (await isUsed(number))) return forgetLatePayment(late)
  change(late, { stage: 'goesBack' })
  await onDisk()
  try {
    if (service) await giveBackService({ payTypeid, out_trade_no: number, amount: divide(amount, 100) }, service)
    else
      await wallets[payTypeid].giveBack(
        number,
        { amount, due: divide(amount, 100) },
        { payTermType, origDate: late.trade_Date || now.trade_Date },
      )
    change(late, { stage: 'returned' })
  } catch (error) {
    if (!isOpen(error)) change(late, { stage: 'stuck', why: (error as Error).message })
  }
}

/** A payment that this sale still waits for has come: it pays, if there is anything left to pay. */
function arrived(trade: OpenTrade, now: Trade) {
  if (!checkout.trades.includes(trade) || checkout.order) return
  if (trade.amount > Math.round(toBePaidAmount() * 100)) return
  const t = useTillTexts()
  forgetTrade(trade)
  takeTrade(trade, now)
  toast(t('paymentArrived', '已收到{0} {1}', trade.paymentName, divide(trade.amount, 100)))
}
async function followSale(trade: OpenTrade) {
  const now = await ask(trade)
  if (now.state === 'paid' && !(await isUsed(trade.out_Trade_No))) arrived(trade, now)
  if (now.state === 'failed' && !checkout.order) forgetTrade(trade)
}

let isLooking = false
/** Asks once about all whose end isn't known. Without a network they wait. */
export async function lookAfterPayments() {
  if (isLooking) return
  isLooking = true
  const open = checkout.order ? [] : checkout.trades.filter((trade) => trade.out_Trade_No && !isInHand(trade))
  const late = latePayments.value.filter(({ stage }) => stage === 'open' || stage === 'goesBack')
  await Promise.all([...open.map(followSale), ...late.map(follow)].map((one) => one.catch(() => {})))
  isLooking = false
}

/** A cashier waits no longer (ms) for what a wallet says. */
const patience = 5000

/**
 * Whether another payment may be taken. One without an answer is asked about first, and may turn out to have come; else
 * nobody is charged twice for one sale unasked.
 */
export async function mayTakeAnother(t: Translate, { money }: Pick<Purse, 'money'> = saleMoney) {
  if (!money.trades.length) return true
  const before = money.payments.length
  await withLoading(t('checkingPayment', '正在核对支付结果'), () =>
    Promise.race([lookAfterPayments(), new Promise((resolve) => setTimeout(resolve, patience))]),
  )
  if (money.payments.length > before) return false
  return (
    !money.trades.length ||
    dialogs.destroy(
      t('chargeAgain', '上一笔支付还没有结果，顾客可能已经付款。确定再收一次？'),
      t('chargeAgainButton', '再收一次'),
    )
  )
}

const pause = 15_000

/** For as long as a till is open. */
export function followPayments() {
  own = ofCounter()
  latePayments.value = own.get() ?? []
  void lookAfterPayments()
  const timer = setInterval(() => void lookAfterPayments(), pause)
  return () => clearInterval(timer)
}
