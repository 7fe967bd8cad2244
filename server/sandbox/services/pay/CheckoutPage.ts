import { service } from '../../service'
import { atTill } from '../../till/access'
import { refund, tradeOf } from '../../till/gateway'

/** The page on which buyers pay by WeChat who aren't in the shop. */
export default service(atTill(), {
  RefundRequest({ input, world }) {
    const { merTradeNo, merRefundNo, refundAmount } = input
    const fault = refund(world, tradeOf(world, merTradeNo), Math.round(Number(refundAmount) * 100), String(merRefundNo))
    return fault ? { code: 1, message: fault } : { code: 0, reqsn: `R${merTradeNo}`, chnltrxid: `C${merTradeNo}` }
  },
})
