import { ServerError, type Translate } from '@/api'
import type { WalletMethod } from '../sale/payment'
import { asPayment, forgetTrade, giveBack, mustBeUnused, openTradeOf, saleMoney } from './collect'
import { forgetLatePayment, latePayments } from './latePayments'
import { wallets, type Trade } from './wallets'

/** A wallet payment whose sale was never completed. */
export interface LostPayment {
  method: WalletMethod
  /** The gateway's number for it. */
  number: string
  payTermType: string
  /** The day of the payment, as "20261223". */
  origDate: string
}

/** Finds the payment with this number. Throws if there is nothing to refund, or if an order has used the payment. */
export async function findLostPayment(
  { method, number, payTermType, origDate }: LostPayment,
  t: Translate,
): Promise<Trade> {
  await mustBeUnused(saleMoney, number, t)
  const trade = await wallets[method.payTypeid].query(number, { due: 0 }, { isLater: true, payTermType, origDate })
  if (trade.state !== 'paid') throw new ServerError(trade.message || t('noSuchPayment', '没有找到已付款的记录'))
  return trade
}

/** Refunds all of it. Another till may have used it for an order since it was looked up. */
export async function refundLostPayment(
  { method, number, payTermType, origDate }: LostPayment,
  { amount }: Trade,
  t: Translate,
) {
  await mustBeUnused(saleMoney, number, t)
  const payment = asPayment(method, { amount, out_Trade_No: number, payTermType, trade_Date: origDate })
  await giveBack(saleMoney, payment, t)
  const open = openTradeOf(saleMoney, method, number, amount)
  if (open) forgetTrade(saleMoney, open)
  latePayments.value.filter(({ out_Trade_No }) => out_Trade_No === number).forEach(forgetLatePayment)
}
