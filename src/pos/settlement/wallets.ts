import { multiply } from '@/common/posArithmetic'
import { kept, state } from '@/store'
import { till } from '../sale/sale'
import { payGatewayApi, type GatherPayResult, type TradeResult } from './gateway'
import { JudgingConnectivity, UnionPayDistribution } from '../counter/terminal'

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

export interface Wallet {
  /** The code that the buyer shows belongs to another wallet. */
  isForeign: (code: string) => boolean
  submit: (code: string, charge: Charge & { terminal: object }) => Promise<Trade>
  query: (
    number: string,
    charge: Pick<Charge, 'due'>,
    more?: { payTermType?: string; isLater?: boolean; origDate?: string; paymentSource?: number },
  ) => Promise<Trade>
  /** Gives back a payment that no order has used. */
  giveBack: (
    number: string,
    charge: Charge,
    more?: { payTermType?: string; origDate?: string; reason?: string },
  ) => Promise<unknown>
}

export const wholeCents = (amount: number) => Math.round(multiply(amount, 100))

const deviceInfo = '4434343'
const remark = () => `POS销售订单(${till().shopName})`
const user = () => kept.USER_INFO.get()
const fromLogin = (name: string) => String(state.posLogin?.[name] ?? '')

/** What all requests to a wallet's own gateway say. */
export const tradeRequest = () => ({
  groupCode: user()?.groupCode,
  ouCode: till().ouCode,
  shopCode: till().shopCode,
  billType: 'Pos_Sale',
  device_info: deviceInfo,
  billNo: '',
  remark: remark(),
})

/** Which first digits an Alipay code has, where the chain says so. */
const alipayPrefixes = () =>
  String(state.organizationParameter?.FP0002 ?? '')
    .split(',')
    .filter(Boolean)
const startsWithOne = (code: string, prefixes: string[]) => prefixes.some((prefix) => code.startsWith(prefix))

/** Without a state nobody knows yet. */
const tradeStates: Record<string, Trade['state']> = { SUCCESS: 'paid', WAIT_BUYER_PAY: 'waiting', '': 'waiting' }
const tradeOf = ({
  trade_state,
  trade_Amount = 0,
  out_Trade_No = '',
  trade_no,
  out_sn,
  trade_Date,
  error_Msg,
}: TradeResult): Trade => ({
  state: tradeStates[trade_state ?? ''] ?? 'failed',
  amount: Number(trade_Amount),
  out_Trade_No,
  trade_no,
  out_sn,
  trade_Date,
  message: error_Msg,
})

interface Gateway {
  isForeign: Wallet['isForeign']
  submit: (request: object) => Promise<TradeResult>
  query: (request: object) => Promise<TradeResult>
  giveBack: (request: object) => Promise<unknown>
  more?: object
}

/** A wallet with a gateway of its own. */
const single = ({ isForeign, submit, query, giveBack, more }: Gateway): Wallet => ({
  isForeign,
  submit: async (code, { amount, terminal }) =>
    tradeOf(await submit({ ...tradeRequest(), ...terminal, payAmount: amount, auth_Code: code, ...more })),
  query: async (number, _due, { paymentSource } = {}) =>
    tradeOf(
      await query({
        ...tradeRequest(),
        out_Trade_No: number,
        trade_no: '',
        out_sn: '',
        ...(paymentSource && { paymentSource }),
        terminalCode: fromLogin('terminalNo'),
        isOverTime: true,
      }),
    ),
  giveBack: (number, { amount }, { reason = '' } = {}) =>
    giveBack({
      ...tradeRequest(),
      terminalCode: fromLogin('terminalNo'),
      out_Trade_No: number,
      trade_no: '',
      out_sn: '',
      refund_Amount: amount,
      out_refund_no: '',
      refund_Reason: reason,
    }),
})

const gatherStates: Record<number, Trade['state']> = { 0: 'paid', 3: 'waiting' }
const gathered = ({
  code,
  amount = 0,
  out_Trade_No = '',
  payTermType,
  trade_no,
  out_sn,
  trade_Date,
  msg,
}: GatherPayResult): Trade => ({
  state: gatherStates[Number(code ?? 3)] ?? 'failed',
  amount: Number(amount),
  out_Trade_No,
  payTermType,
  trade_no,
  out_sn,
  trade_Date,
  message: msg,
})

/** What all requests to the gateway for several wallets say. */
export function gatherRequest() {
  const { ouId, ouCode, shopId, shopCode, shopName, counterId } = till()
  const { longitude, latitude } = state.otherStoreInformation ?? {}
  return {
    groupId: user()?.groupId,
    ouId,
    ouCode,
    ouName: fromLogin('organizationName'),
    shopId,
    shopCode,
    shopName,
    device_info: deviceInfo,
    remark: remark(),
    body: remark(),
    counterId,
    longitude,
    latitude,
    umsDivideInputDto: UnionPayDistribution(),
    paymentSource: undefined,
    counterModelNumber: '',
    storeId: '',
    terminalCode: '',
  }
}

/** Codes of several wallets are taken in one way: the gateway tells them apart. */
const aggregated: Wallet = {
  isForeign: () => false,
  submit: async (code, { amount, terminal }) =>
    gathered(
      await payGatewayApi.AggregatedPayment.submit({
        ...gatherRequest(),
        ...terminal,
        counterModelNumber: fromLogin('posTerminalNo'),
        storeId: fromLogin('posBranchNo'),
        payAmount: amount,
        auth_Code: code,
        orderAmount: amount,
        oriG_TRACE_NO: '',
      }),
    ),
  async query(number, { due }, { payTermType = '', isLater, origDate = '' } = {}) {
    const { terminalCode } = await JudgingConnectivity(16)
    return gathered(
      await payGatewayApi.AggregatedPayment.query({
        ...gatherRequest(),
        terminalCode,
        out_Trade_No: number,
        out_Sn: '',
        orderAmount: due,
        payTermType,
        ...(isLater && { isBarcode: true, cardTraceNo: '', origDate }),
      }),
    )
  },
  async giveBack(number, { amount }, { payTermType = '', origDate = '' } = {}) {
    const { terminalCode } = await JudgingConnectivity(16)
    return payGatewayApi.AggregatedPayment.PayAbnormalRefund({
      ...gatherRequest(),
      terminalCode,
      out_Trade_No: number,
      refundAmount: amount,
      refundNo: '',
      orderAmount: amount,
      isBarcode: true,
      cardTraceNo: '',
      origDate,
      payTermType,
    })
  },
}

/** The wallets by their kind of payment. */
export const wallets: Record<number, Wallet> = {
  2: single({
    submit: payGatewayApi.PaySubmit,
    query: payGatewayApi.PayQuery,
    giveBack: payGatewayApi.PayAbnormalRefund,
    more: { body: '' },
    isForeign: (code) => alipayPrefixes().length > 0 && !startsWithOne(code, alipayPrefixes()),
  }),
  3: single({
    submit: payGatewayApi.WechatpaySubmit,
    query: payGatewayApi.WechatpayQuery,
    giveBack: payGatewayApi.WechatAbnormalRefund,
    isForeign: (code) => startsWithOne(code, alipayPrefixes()),
  }),
  16: aggregated,
}
