import { ServerError, type Translate } from '@/api'
import type { WalletMethod } from '../sale/payment'
import { asPayment, forgetTrade, giveBack, mustBeUnused, openTradeOf, saleMoney } from './collect'
import { forgetLatePayment, latePayments } from './latePayments'
import { wallets, type Trade } from './wallets'

/** Money that a wallet has paid while its sale came to nothing. */
export interface LostPayment {
  method: WalletMethod
  /** The gateway's number for it. */
  number: string
  payTermType: string
  /** The day of the payment, as "20261223". */
  origDate: string
}

/** The payment that was made under this number. Throws when there is nothing to give back, or an order has it. */
export async function findLostPayment(
  { method, number, payTermType, origDate }: LostPayment,
  t: Translate,
): Promise<Trade> {
  await mustBeUnused(saleMoney, number, t)
  const trade = await wallets[method.payTypeid].query(number, { due: 0 }, { isLater: true, payTermType, origDate })
  if (trade.state !== 'paid') throw new ServerError(trade.message || t('noSuchPayment', '没有找到已付款的记录'))
  return trade
}

/** Gives it back whole. Another till may have put it to an order since it was looked up. */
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
