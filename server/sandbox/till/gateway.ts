import { total } from '../engine/views'
import { dayOf, dayText } from '../world/clock'
import { refuse, Refusal } from '../service'
import type { World } from '../world'
import { orders, type Order } from './orders'

/** A payment at the gateway. Amounts in cents. */
export interface Trade {
  number: string
  wallet: 'ALIPAY' | 'WECHAT'
  amount: number
  state: 'WAIT_BUYER_PAY' | 'SUCCESS' | 'TRADE_FAIL'
  date: string
  refunds: { number: string; amount: number }[]
  /** The payment is for a service, not for an order. */
  isForService?: boolean
  /** The service that was paid with this payment. */
  usedFor?: string
}

export const trades = (world: Pick<World, 'keep'>) => world.keep('gatewayTrades', () => [] as Trade[])

const wallets = [
  { wallet: 'ALIPAY', name: '支付宝', prefix: '28' },
  { wallet: 'WECHAT', name: '微信', prefix: '13' },
] as const
/** How the buyer reacts when the code is read depends on the code's last digit. */
const habits = { 1: '马上付款', 2: '让收银员等', 3: '余额不足', 4: '付了款，但收银台收不到结果', 5: '付款码已过期' }

/** The codes that the demo's buyers can show. */
export const payCodes = wallets.flatMap(({ wallet, name, prefix }) =>
  Object.entries(habits).map(([digit, habit]) => ({
    wallet,
    name: `${name}：${habit}`,
    code: prefix + digit.padStart(16, '0'),
  })),
)

export const tradeOf = (world: Pick<World, 'keep'>, number: unknown) =>
  trades(world).find((trade) => trade.number === String(number))

/** Charges the buyer of a code. A refusal is returned as a text; a missing answer is thrown as a server error. */
export function charge(
  world: Pick<World, 'keep'>,
  code: string,
  amount: number,
  onlyWallet?: Trade['wallet'],
  isForService = false,
): Trade | string {
  const wallet = wallets.find(({ prefix }) => code.startsWith(prefix))?.wallet
  const habit = code.slice(-1)
  if (!wallet || code.length !== 18 || (onlyWallet && wallet !== onlyWallet)) return '付款码无效'
  if (habit === '3') return '顾客余额不足'
  if (habit === '5') return '付款码已过期，请顾客刷新'
  if (!(amount > 0) || !Number.isInteger(amount)) return '金额无效'
  const trade: Trade = {
    number: String(8_800_000_001 + trades(world).length),
    wallet,
    amount,
    state: habit === '2' ? 'WAIT_BUYER_PAY' : 'SUCCESS',
    date: dayText(dayOf(Date.now())).replaceAll('-', ''),
    refunds: [],
    isForService,
  }
  trades(world).push(trade)
  if (habit === '4') throw new Refusal('网关超时', 504)
  return trade
}

export const refunded = ({ refunds }: Trade) => refunds.reduce((sum, { amount }) => sum + amount, 0)
/** Whether a payment was refunded completely. */
export const isFullyRefunded = (trade: Trade) => refunded(trade) >= trade.amount

/** Refunds at most what was paid, and only once for each refund number. */
export function refund(
  world: Pick<World, 'keep'>,
  trade: Trade | undefined,
  amount: number,
  number: string,
): string | undefined {
  if (!trade || trade.state !== 'SUCCESS') return '没有可退的付款'
  if (number && trades(world).some((other) => other.refunds.some((done) => done.number === number)))
    return `退款单号 ${number} 已退款`
  if (!(amount > 0) || amount + refunded(trade) > trade.amount) return '退款金额大于付款金额'
  trade.refunds.push({ number, amount })
  return undefined
}

/** Refunds what a return gives back to its customer: no more, and no less. Services have no returns. */
export function refundReturn(world: Pick<World, 'keep'>, trade: Trade | undefined, amount: number, number: string) {
  const isOwed = ({ scPayList }: Order) => {
    const lines = scPayList.filter(({ ofReturn, outTradeNo }) => ofReturn && outTradeNo === trade?.number)
    return Math.round(-total(lines, 'amount') * 100) === amount
  }
  if (trade && !trade.isForService && !orders(world).some(isOwed)) return '退款金额与退货单不符'
  return refund(world, trade, amount, number)
}

const wallet = (payTypeId: number) => ({ 2: 'ALIPAY', 3: 'WECHAT' })[payTypeId]

/** Marks a payment as used for a service. Without a number it is the last payment of this amount. */
export function spendOn(
  world: Pick<World, 'keep'>,
  service: string,
  payTypeId: number,
  amount: number,
  number?: unknown,
) {
  const unusedTrades = trades(world).filter(
    (trade) =>
      trade.isForService &&
      !trade.usedFor &&
      trade.state === 'SUCCESS' &&
      !trade.refunds.length &&
      trade.amount === amount &&
      trade.wallet === wallet(payTypeId),
  )
  const trade = number ? unusedTrades.find((one) => one.number === String(number)) : unusedTrades.at(-1)
  if (number && !trade) refuse(`付款 ${String(number)} 已被使用，或金额不符`)
  if (trade) trade.usedFor = service
  return trade?.number ?? ''
}
/** Frees the payment of a service that was reversed, so that it can be refunded. */
export function freePayment(world: Pick<World, 'keep'>, number: unknown) {
  const trade = tradeOf(world, number)
  if (trade) trade.usedFor = undefined
}

/** What a payment was used for: an order's number, or a service. */
export const paymentUsedFor = (world: Pick<World, 'keep'>, number: unknown) =>
  orderPaidBy(world, number)?.billCode ?? tradeOf(world, number)?.usedFor ?? null

/**
 * A payment of the gateway pays for exactly one order, with its whole amount. What is left of it after a return may pay
 * for an exchange.
 */
export function checkGatewayPayments(world: Pick<World, 'keep'>, payments: Record<string, unknown>[]) {
  for (const { out_trade_no: number, amount, ofReturn } of payments) {
    if (!number || ofReturn) continue
    const trade = tradeOf(world, number)
    if (trade?.state !== 'SUCCESS' || trade.refunds.length || trade.amount !== Math.round(Number(amount) * 100))
      refuse(`付款 ${String(number)} 与金额 ${String(amount)} 不符`)
    if (paymentUsedFor(world, number)) refuse(`付款 ${String(number)} 已被其他订单使用`)
  }
}

const orderPaidBy = (world: Pick<World, 'keep'>, number: unknown) =>
  orders(world).find((order) =>
    order.scPayList.some(({ outTradeNo, amount }) => outTradeNo === number && Number(amount) > 0),
  )
