import { call, ServerError } from '@/api'
import { multiply } from '@/common/posArithmetic'
import { longestRequest } from '@/platform'
import { kept } from '@/store'
import { useTillTexts } from '../counter/texts'
import { till } from '../sale/sale'

export const wholeCents = (amount: number) => Math.round(multiply(amount, 100))

/** What all payment requests say about the till. */
export const tillAtGateway = () => ({ device_info: '4434343', remark: `POS销售订单(${till().shopName})` })

/** What a wallet's own gateway says of a trade. Amounts are in cents. */
export interface TradeResult {
  code: number | string
  error_Msg?: string
  trade_state?: string
  out_Trade_No?: string
  trade_no?: string
  out_sn?: string
  trade_Amount?: number
  trade_Date?: string
}

/** What the gateway for several wallets says. `code`: 0 done, 3 the buyer is still paying. */
export interface GatherPayResult {
  code: number | string
  msg?: string
  amount?: number
  out_Trade_No?: string
  /** The wallet behind the payment. */
  payTermType?: string
  trade_no?: string
  out_sn?: string
  trade_Date?: string
}

const minute = 60_000
/** An answer without a final state leaves the payment open. */
const refusal = (message: string | undefined, result: object, end: unknown) =>
  new ServerError(message ?? '', result, end === undefined || end === null ? 'unknown' : 'refused')

async function post<T extends object>(path: string, body: object, timeout = longestRequest) {
  const result = await call.post<T | null>('pay', path, body, { quiet: true, timeout })
  if (!result) throw new ServerError(['gatewaySilent', '支付平台没有返回结果'], undefined, 'unknown')
  return result
}
/** Requests to the wallets' own gateways name the tenant. */
const ofTenant = (path: string) => `${path}?groupid=${encodeURIComponent(String(kept.USER_INFO.get()?.groupId ?? ''))}`

/** A request about a trade. With `states` it only succeeds if the trade is in one of them. */
const trade = (path: string, states?: string[]) => async (request: object) => {
  const result = await post<TradeResult>(ofTenant(path), request)
  if (Number(result.code) !== 0) throw refusal(result.error_Msg, result, result.code)
  if (states && !states.includes(result.trade_state ?? '')) throw refusal(result.error_Msg, result, result.trade_state)
  return result
}

const refund =
  (path: string, timeout = minute) =>
  async (request: object) => {
    const result = await post<TradeResult>(ofTenant(path), request, timeout)
    if (Number(result.code) !== 0) throw refusal(result.error_Msg, result, result.code)
    if (result.trade_state !== 'SUCCESS')
      throw refusal(
        `${useTillTexts()('TransactionFailed', '交易失败')}:${result.error_Msg ?? ''}`,
        result,
        result.trade_state,
      )
    return result
  }

const gathered = (path: string, codes: number[] | undefined, timeout: number) => async (request: object) => {
  const result = await post<GatherPayResult>(`PayManagementGather/${path}`, request, timeout)
  if (codes && !codes.includes(Number(result.code))) throw refusal(result.msg, result, result.code)
  return result
}

export interface RefundAnswer {
  reqsn: string
  chnltrxid: string
}

const submitted = ['SUCCESS', 'WAIT_BUYER_PAY']

/** The payment gateways. What one refuses is thrown in its own words. */
export const payGatewayApi = {
  PaySubmit: trade('Alipay/Submit', submitted),
  PayQuery: trade('Alipay/Query'),
  /** Assumes that it takes `out_refund_no`: only the sandbox is known to. If it must be empty, refunds are refused. */
  PayRefund: refund('Alipay/Refund', longestRequest),
  PayAbnormalRefund: refund('Alipay/AbnormalRefund'),
  WechatpaySubmit: trade('Wechat/Submit', submitted),
  WechatpayQuery: trade('Wechat/Query'),
  WechatpayRefund: refund('Wechat/Refund'),
  WechatAbnormalRefund: refund('Wechat/AbnormalRefund'),
  async UnifiedPaymentRefund(request: object) {
    const result = await post<{ errorCode: number; success: boolean; errorMsg?: string; content: RefundAnswer }>(
      ofTenant('UnifiedPayment/PayRefund'),
      request,
      minute,
    )
    if (Number(result.errorCode) !== 0 || !result.success) throw refusal(result.errorMsg, result, result.errorCode)
    return result.content
  },
  async CheckoutPageRefundRequest(request: object) {
    const result = await post<RefundAnswer & { code: number; message?: string }>(
      ofTenant('CheckoutPage/RefundRequest'),
      request,
      minute,
    )
    if (Number(result.code) !== 0) throw refusal(result.message, result, result.code)
    return result
  },
  AggregatedPayment: {
    query: gathered('PayQuery', undefined, 80_000),
    submit: gathered('PaySubmit', [0, 3], longestRequest),
    cancel: gathered('PayCancel', [0], longestRequest),
    refund: gathered('PayRefund', [0], minute),
    PayAbnormalRefund: gathered('PayAbnormalRefund', [0], minute),
  },
}
