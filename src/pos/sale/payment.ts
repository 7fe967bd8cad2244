import type { Currency, PaymentMethod } from '@/store'

export type { Currency, PaymentMethod }

/** The wallets, in the order in which a return takes their money. Each has its record in `settlement/wallets.ts`. */
const walletsByName = { aliPay: 2, wechat: 3, aggregated: 16 } as const
export const walletKinds = Object.values(walletsByName)
export type WalletKind = (typeof walletKinds)[number]
export const isWalletKind = (kind: number): kind is WalletKind => walletKinds.some((wallet) => wallet === kind)

export const paymentKinds = {
  cash: 0,
  ...walletsByName,
  storedValue: 4,
  coupons: [5, 8, 9],
  memberCoupon: 5,
  /** Assumes that 8 are fans' coupons, and 9 the mall's. If it's the other way round, each opens the other's page. */
  fanCoupon: 8,
  mallVoucher: 9,
  points: 6,
  giftCard: 11,
  other: 12,
  shoppingCredit: 15,
  /**
   * Cash, cards and other ways to pay whose amount the cashier types. Refunds by hand use the first of these kinds that
   * a shop has.
   */
  typed: [0, 12, 1, 7, 10],
}
/** All kinds of payment that a till can request. */
export const allPaymentKinds = [0, 1, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, ...walletKinds].sort((a, b) => a - b)

/** A way to pay with a wallet. */
export interface WalletMethod extends PaymentMethod {
  payTypeid: WalletKind
}

/** Money that was taken. */
export interface Payment {
  /** The amount in the shop's own money. */
  amount: number
  moneyShow: number
  payRate: number
  currencyId: number
  currencyName: string
  payTypeid: number
  paymentId: number | string
  paymentCode: string
  paymentName: string
  /** The amount as it was handed over, in its own currency. */
  payNum: number
  currencyOperator: string
  /** The change of a cash payment: in the shop's own money, and in the currency that was handed over. */
  changeBaseCurrency?: number
  changeSettlementCurrency?: number
  isJoinPayamountCalc?: boolean
  /** This payment earns the member points. */
  isVipIntegral?: boolean
  performanceAmountEnabled?: boolean
  invoiceAmountEnabled?: boolean
  remark?: string
  isDelete?: boolean
  /** The gateway's number of a wallet's payment. */
  out_trade_no?: string
  /** No gateway knows of this payment. */
  isUnionManual?: boolean
  isUnionPayFail?: boolean
  /** The wallet's own number for it, and its day. */
  transNo?: string
  trade_Date?: string
  /** The wallet that has paid, where one stands for several. */
  payTermType?: string
  /** The number of the coupon or gift card that has paid. A member's account has none. */
  balanceNumber?: string
  /** The code under which a card or an account reserves the money for this sale. */
  storedValueRespondCode?: string
  /** What a gift card has paid, and what is left on it. */
  otherInformationRecords?: object
  /** For points: the platform that they belong to. */
  platformCode?: string
  /** A refund was requested, and isn't confirmed yet. */
  goesBack?: boolean
  /** The payment comes from the order whose goods are returned. */
  ofReturn?: boolean
  /** The payment's number in that order. */
  sourceSeq?: number
  /** The account that the payment came from, as that order names it. Refunds go there. */
  payPlatformId?: number
  merchantNo?: string
  subMerchantNo?: string
  outTradeNo?: string
  depositRespondCode?: string
  /** Paid with a card for one use. */
  isOneOff?: boolean
  /** Given in cash, because it can't go back to this account. */
  insteadOf?: string
}

/** Money that a wallet has paid. */
export interface WalletPayment extends Payment {
  payTypeid: WalletKind
  out_trade_no: string
}

/** A payment that was requested, and isn't known to have succeeded or failed: the buyer may have paid. */
export interface OpenTrade {
  id: number
  payTypeid: WalletKind
  paymentId: number
  paymentName: string
  /** The way to pay: another organisation may have it, and the shop itself may not have it any more. */
  method?: WalletMethod
  /** In cents. */
  amount: number
  /** Empty when not even the gateway's first answer came: then the buyer's phone has it. */
  out_Trade_No: string
  payTermType?: string
}

export function paymentOf(method: PaymentMethod, currency: Currency, amount: number, payNum: number): Payment {
  return {
    amount,
    moneyShow: amount,
    payRate: currency.fixExrateValue ?? 1,
    currencyId: method.currencyId,
    currencyName: method.currencyName,
    payTypeid: method.payTypeid,
    paymentId: method.id ?? '',
    isJoinPayamountCalc: method.isJoinPayamountCalc,
    isVipIntegral: method.integralCalculateEnabled,
    performanceAmountEnabled: method.performanceAmountEnabled,
    invoiceAmountEnabled: method.invoiceAmountEnabled,
    payNum,
    paymentCode: method.paymentCode,
    paymentName: method.paymentName,
    currencyOperator: currency.exrateModeValue ?? '*',
    isUnionManual: true,
    isUnionPayFail: false,
    out_trade_no: '',
    transNo: '',
    trade_Date: '',
    remark: method.remark ?? '',
    isDelete: true,
  }
}

/** Cents that the shop gives up stand beside the cash, as a payment without a method. No invoice has them: nobody has paid them. */
export const writtenOff = (cash: PaymentMethod, currency: Currency, amount: number): Payment => ({
  ...paymentOf(cash, currency, amount, amount),
  paymentId: '',
  paymentName: '抹零',
  invoiceAmountEnabled: false,
})
export const isWrittenOff = ({ payTypeid, paymentId }: Pick<Payment, 'payTypeid' | 'paymentId'>) =>
  payTypeid === paymentKinds.cash && !Number(paymentId)
