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
  /** What the sale still has to receive, in the shop's money. */
  due: number
}

/** A refund by a wallet that belongs to an order. */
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

/** Why a service is refunded, in the form that its wallet expects. */
export interface ServiceRefund {
  refundOf: string
  reason: string
}

/** All that the till must know of a wallet: how it takes payments, and each way in which it refunds them. */
export interface Wallet {
  /** Its name where the buyer's code is scanned. */
  title: (method: PaymentMethod, t: Translate) => string
  /** Whether the buyer's code belongs to another wallet. */
  isForeign: (code: string) => boolean
  /** This way to pay stands for several wallets. The cashier names the one that has paid, to look a payment up. */
  isNamed: () => boolean
  submit: (code: string, charge: Charge & { terminal: object }) => Promise<Trade>
  query: (
    number: string,
    charge: Pick<Charge, 'due'>,
    more?: { payTermType?: string; isLater?: boolean; origDate?: string; paymentSource?: number },
  ) => Promise<Trade>
  /** Refunds a payment that no order has used. */
  giveBack: (number: string, charge: Charge, more?: { payTermType?: string; origDate?: string }) => Promise<unknown>
  /** Refunds a payment of an order whose goods are returned. */
  refund: (refund: Refund, sourceBillNo: string) => Promise<Partial<RefundAnswer>>
  /** Refunds the payment of a top-up or another service. If null, services can't be paid with this wallet. */
  refundService: ((number: string, charge: Pick<Charge, 'amount'>, why: ServiceRefund) => Promise<unknown>) | null
}

export const wallets: Record<WalletKind, Wallet> = {
  [paymentKinds.aliPay]: aliPay,
  [paymentKinds.wechat]: wechat,
  [paymentKinds.aggregated]: aggregated,
}

/** Refunds a payment that no order has used. One for a service has no order, and is refunded as a service. */
export function giveBackUnused(
  { payTypeid, out_Trade_No, amount, payTermType, trade_Date }: Omit<OpenTrade, 'id'> & { trade_Date?: string },
  service?: ServiceRefund,
) {
  const { giveBack, refundService } = wallets[payTypeid]
  if (service) return refundService!(out_Trade_No, { amount }, service)
  return giveBack(out_Trade_No, { amount, due: divide(amount, 100) }, { payTermType, origDate: trade_Date })
}
