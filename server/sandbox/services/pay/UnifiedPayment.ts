import { service } from '../../service'
import { refundReturn, tradeOf } from '../../till/gateway'
import { atTill } from '../../till/access'

/** Refunds a payment of one of the wallets. */
export default service(atTill(), {
  PayRefund({ input, world }) {
    const fault = refundReturn(world, tradeOf(world, input.reqSn), Number(input.amount), '')
    return fault
      ? { errorCode: 1, success: false, errorMsg: fault }
      : {
          errorCode: 0,
          success: true,
          errorMsg: '',
          content: { reqsn: `R${String(input.reqSn)}`, chnltrxid: `C${String(input.reqSn)}` },
        }
  },
})
