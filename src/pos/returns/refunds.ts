import { ReportedError, type Translate } from '@/api'
import { reduce } from '@/common/posArithmetic'
import { storage } from '@/platform'
import { state } from '@/store'
import { payGatewayApi, type RefundAnswer } from '../gateway/gateway'
import { JudgingConnectivity } from '../gateway/terminal'
import { gatherRequest, tradeRequest, wholeCents } from '../gateway/wallets'
import { checkout } from '../money/checkout'
import { paymentKinds } from '../money/payment'
import { keepSale } from '../openSale'
import { orderCalls } from '../order/addresses'
import { till } from '../sale'
import { soldOrder } from './handOver'

/** Money of a wallet that goes back with an order. */
export interface Refund extends Record<string, unknown> {
  payTypeId: number
  payPlatformId?: number
  paymentName?: string
  outTradeNo: string
  /** The order's code and the payment's place in it: the gateway takes each number once. */
  refundNo: string
  /** More than 0. */
  amount: number
  /** It was asked for; without an answer it isn't repeated. */
  isSent?: boolean
  isDone?: boolean
}

/** What wallets give back for an order that was made: the payments that it takes back, less what it leaves there. */
export function refundsOf(billCode: string, payments: Record<string, unknown>[]): Refund[] {
  const wallets = [paymentKinds.aliPay, paymentKinds.wechat, paymentKinds.aggregated]
  return payments
    .filter(({ payTypeId, amount, outTradeNo }) => Number(amount) < 0 && outTradeNo && wallets.includes(Number(payTypeId)))
    .map((line) => {
      const left = payments.filter((other) => other.outTradeNo === line.outTradeNo && Number(other.amount) > 0).reduce((sum, { amount }) => sum + Number(amount), 0)
      return { ...line, refundNo: `${billCode}-${String(line.seq)}`, amount: reduce(-Number(line.amount), left) } as Refund
    })
    .filter(({ amount }) => amount > 0)
}

const checkoutPage = 26

/** Each kind of wallet gives back in its own way. */
const ways: Record<number, (refund: Refund, sourceBillNo: string) => Promise<Partial<RefundAnswer>>> = {
  async [paymentKinds.aliPay]({ outTradeNo, refundNo, amount }) {
    await payGatewayApi.PayRefund({ ...tradeRequest(), terminalCode: state.posLogin?.terminalNo ?? '', out_Trade_No: outTradeNo, trade_no: '', out_sn: '', refund_Amount: wholeCents(amount), out_refund_no: refundNo, refund_Reason: '' })
    return {}
  },
  [paymentKinds.wechat]({ payPlatformId, outTradeNo, refundNo, amount }, merBillNo) {
    const { ouId, ouCode, shopId, shopCode, shopName, opAreaId } = till()
    const { groupId, timeZoneId } = storage.get('USER_INFO') ?? {}
    if (payPlatformId === checkoutPage) {
      return payGatewayApi.CheckoutPageRefundRequest({
        groupId, ouCode, ouId, shopCode, shopId, merBillNo, merTradeNo: outTradeNo, merRefundNo: refundNo, uniPayTradeNo: '', merRefundTime: new Date().toISOString(), refundAmount: amount, notifyUrl: '',
      })
    }
    return payGatewayApi.UnifiedPaymentRefund({
      groupId, timeZone: timeZoneId, ouId, ouName: state.posLogin?.organizationName, opAreaId, shopId, shopName, amount: wholeCents(amount), reqSn: outTradeNo, payType: 2, collectSceneId: 2,
    })
  },
  async [paymentKinds.aggregated]({ outTradeNo, refundNo, amount, payTermType }) {
    const { terminalCode } = await JudgingConnectivity(paymentKinds.aggregated)
    await payGatewayApi.AggregatedPayment.refund({
      ...gatherRequest(), terminalCode, out_Trade_No: outTradeNo, refundAmount: wholeCents(amount), refundNo, orderAmount: wholeCents(amount), isBarcode: true, cardTraceNo: '', origDate: '', payTermType: payTermType ?? '',
    })
    return {}
  },
}

async function giveBack(refund: Refund, billCode: string, t: Translate) {
  if (refund.isDone) return ''
  const { outTradeNo } = refund
  const wasSent = refund.isSent
  refund.isSent = true
  keepSale()
  try {
    if (wasSent) throw new ReportedError('', 'unknown', 0)
    const { reqsn = '', chnltrxid = '' } = await ways[refund.payTypeId](refund, soldOrder()?.billCode ?? '')
    // The till may be closed while the cashier is asked about the invoice.
    refund.isDone = true
    keepSale()
    void orderCalls.UpdateRefundFailedOder({ billCode, outTradeNo, outRefundNo: reqsn || refund.refundNo, refundNo: chnltrxid }).catch(() => {})
    return ''
  } catch (error) {
    void orderCalls.UpdateRefundFailedOder({ billCode, outTradeNo, isUnionPayFail: true }).catch(() => {})
    const why = error instanceof ReportedError ? t('noAnswer', '没有收到回答') : (error as Error).message
    return t('RefundFailed', '退款失败：商户订单号{0}{1}。请在退货退款补偿功能中人工处理该退款信息;', outTradeNo, why)
  }
}

/**
 * Gives the wallets' money back, all at once, once the order is made. One that fails, or has no answer, is noted on the
 * order for the office and not repeated, not even after a restart. Answers what the cashier must know.
 */
export async function giveMoneyBack(t: Translate): Promise<string> {
  const underWay = checkout.order!
  const { billCode, scPayList } = underWay.sent.sdPosOrderInputDto
  underWay.refunds ??= refundsOf(billCode, scPayList)
  return (await Promise.all(underWay.refunds.map((refund) => giveBack(refund, billCode, t)))).join('')
}
