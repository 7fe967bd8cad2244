import { state } from '@/store'
import { paymentKinds, type Payment } from '../sale/payment'
import { till } from '../sale/sale'
import type { ServiceRefund } from './collect'
import { payGatewayApi } from './gateway'
import { tradeRequest, wholeCents } from './wallets'

/** A service's payment has no order, and goes back as what it was: a payment that is refunded. */
export function giveBackService(
  { payTypeid, out_trade_no, amount }: Pick<Payment, 'payTypeid' | 'out_trade_no' | 'amount'>,
  { refundOf, reason }: ServiceRefund,
) {
  const isAlipay = payTypeid === paymentKinds.aliPay
  const request = {
    ...tradeRequest(),
    out_Trade_No: out_trade_no,
    trade_no: '',
    out_sn: '',
    out_refund_no: '',
    remark: `${refundOf}(${till().shopName})`,
    refund_Amount: Math.abs(wholeCents(amount)),
    refund_Reason: isAlipay ? reason : '',
  }
  return isAlipay
    ? payGatewayApi.PayRefund(request)
    : payGatewayApi.WechatpayRefund({ ...request, terminalCode: String(state.posLogin?.terminalNo ?? '') })
}
