import type { Translate } from '@/api'
import { device } from '@/platform'
import { state } from '@/store'
import type { Purse, ServiceRefund } from '../gateway/collect'
import { payGatewayApi } from '../gateway/gateway'
import { channels, JudgingConnectivity } from '../gateway/terminal'
import { tradeRequest, wholeCents } from '../gateway/wallets'
import { currencies, methods } from '../money/checkout'
import { paymentKinds, type Payment } from '../money/payment'
import { till } from '../sale'

const paymentSource = 1
/** Platforms that know the counter by its own number. */
const byCounter = [3, 10]

/** Under which numbers a tablet takes money for a service. A phone has none. */
async function terminal(payTypeId: number) {
  if (!device.isPad) return { paymentSource }
  if (channels().some((channel) => channel.payTypeId === payTypeId && channel.payPlatformId === 5)) return { paymentSource, ...(await JudgingConnectivity(payTypeId)) }
  const isKnown = channels().some((channel) => byCounter.includes(channel.payPlatformId) || (channel.payTypeId === 16 && channel.payPlatformId === 13))
  return { paymentSource, terminalCode: isKnown ? String(state.posLogin?.terminalNo ?? '') : '', counterDeviceCode: '' }
}

interface Kind {
  refundOf: string
  refundReason: (t: Translate) => string
}

/** A service's payment has no order, and goes back as what it was: a payment that is refunded. */
export function giveBackService({ payTypeid, out_trade_no, amount }: Pick<Payment, 'payTypeid' | 'out_trade_no' | 'amount'>, { refundOf, reason }: ServiceRefund) {
  const isAlipay = payTypeid === paymentKinds.aliPay
  const request = {
    ...tradeRequest(), out_Trade_No: out_trade_no, trade_no: '', out_sn: '', out_refund_no: '', remark: `${refundOf}(${till().shopName})`,
    refund_Amount: Math.abs(wholeCents(amount)), refund_Reason: isAlipay ? reason : '',
  }
  return isAlipay ? payGatewayApi.PayRefund(request) : payGatewayApi.WechatpayRefund({ ...request, terminalCode: String(state.posLogin?.terminalNo ?? '') })
}

/** Money for a service, such as a top-up: the sale beside it knows nothing of it. */
export function servicePurse(money: Purse['money'], due: () => number, keep: () => void, { refundOf, refundReason }: Kind): Purse {
  const refund = (t: Translate) => ({ refundOf, reason: refundReason(t) })
  return { money, due, keep, mustBeSound: () => Promise.resolve(), terminal, paymentSource, refund, giveBack: (payment, t) => giveBackService(payment, refund(t)) }
}

/** What pays for a service: cash and the wallets, in the shop's own money. */
export const serviceMethods = () => methods().filter(({ payTypeid, currencyId }) => [0, 1, 2, 3].includes(payTypeid) && currencyId === currencies()[0]?.id)
