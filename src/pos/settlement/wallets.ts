import type { Translate } from '@/api'
import { divide } from '@/common/posArithmetic'
import { paymentKinds, type OpenTrade, type PaymentMethod, type WalletKind } from '../sale/payment'
import type { RefundAnswer } from './gateway'
import { aliPay, wechat } from './ownGateways'
import { aggregated } from './sharedGateway'

/** The state of a payment by a wallet. */
export interface Trade {
  state: 'paid' | 'waiting' | 'failed'
  /** In cents. */
  amount: number
  /** The gateway's number for the payment, by which it is asked for. */
  out_Trade_No: string
  trade_no?: string
  out_sn?: string
  trade_Date?: string
  payTermType?: string
  /** Why nothing was paid, in the gateway's words. */
  message?: string
}

/** A payment as it is asked for. */
export interface Charge {
  /** In cents. */
  amount: number
  /** All that the sale has still to get, in the shop's money. */
  due: number
}

/** Money of a wallet that goes back with an order. */
export interface Refund {
  payTypeId: WalletKind
  payPlatformId?: number
  paymentName?: string
  outTradeNo: string
  payTermType?: string
  /** The order's code and the payment's place in it: the gateway takes each number once. */
  refundNo: string
  /** More than 0. */
  amount: number
  /** All that was paid at first. Refunds that an earlier release has noted lack it. */
  orderAmount?: number
  /** The refund was asked for; without an answer it isn't repeated. */
  isSent?: boolean
  isDone?: boolean
}

/** Why money of a service goes back, as its wallet wants to know it. */
export interface ServiceRefund {
  refundOf: string
  reason: string
}

/** All that the till must know of a wallet: how it takes money, and each way in which money goes back. */
export interface Wallet {
  /** How it is called where the buyer's code is scanned. */
  title: (method: PaymentMethod, t: Translate) => string
  /** The code that the buyer shows belongs to another wallet. */
  isForeign: (code: string) => boolean
  /** This way to pay stands for several wallets. The cashier names the one that has paid, to look a payment up. */
  isNamed: () => boolean
  submit: (code: string, charge: Charge & { terminal: object }) => Promise<Trade>
  query: (
    number: string,
    charge: Pick<Charge, 'due'>,
    more?: { payTermType?: string; isLater?: boolean; origDate?: string; paymentSource?: number },
  ) => Promise<Trade>
  /** Gives back a payment that no order has used. */
  giveBack: (number: string, charge: Charge, more?: { payTermType?: string; origDate?: string }) => Promise<unknown>
  /** Gives back a payment of an order whose goods come back. */
  refund: (refund: Refund, sourceBillNo: string) => Promise<Partial<RefundAnswer>>
  /** Gives back the payment of a top-up or another service. Without it, services can't be paid with this wallet. */
  refundService: ((number: string, charge: Pick<Charge, 'amount'>, why: ServiceRefund) => Promise<unknown>) | null
}

export const wallets: Record<WalletKind, Wallet> = {
  [paymentKinds.aliPay]: aliPay,
  [paymentKinds.wechat]: wechat,
  [paymentKinds.aggregated]: aggregated,
}

/** Gives back a payment that no order has used. One for a service has no order, and goes back as what it was. */
export function giveBackUnused(
  { payTypeid, out_Trade_No, amount, payTermType, trade_Date }: Omit<OpenTrade, 'id'> & { trade_Date?: string },
  service?: ServiceRefund,
) {
  const { giveBack, refundService } = wallets[payTypeid]
  if (service) return refundService!(out_Trade_No, { amount }, service)
  return giveBack(out_Trade_No, { amount, due: divide(amount, 100) }, { payTermType, origDate: trade_Date })
}
