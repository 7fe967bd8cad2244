import { service, type Fields, type Method } from '../../service'
import { charge, isFullyRefunded, refund, refundReturn, tradeOf, type Trade } from '../../till/gateway'
import { atTill } from '../../till/access'
import { counters, numberAtGateway, shopShare } from '../../till/tills'

const codes = { SUCCESS: 0, WAIT_BUYER_PAY: 3, TRADE_FAIL: 1 }
const answer = ({ number, amount, state, date, wallet }: Trade) => ({
  code: codes[state],
  msg: state === 'TRADE_FAIL' ? '顾客取消了付款' : '',
  amount,
  out_Trade_No: number,
  payTermType: wallet,
  trade_no: `W${number}`,
  out_sn: number,
  trade_Date: date,
})
const refusal = (msg: string) => ({ code: 2, msg, amount: 0 })

const giveBack =
  (refundAs: typeof refund): Method =>
  ({ input, world }) => {
    const trade = tradeOf(world, input.out_Trade_No)
    if (trade && Number(input.orderAmount) !== trade.amount) return refusal('订单金额与原付款不符')
    const fault = refundAs(world, trade, Number(input.refundAmount), String(input.refundNo ?? ''))
    return fault ? refusal(fault) : { code: 0, msg: '', refund_No: input.refundNo }
  }

/** The gateway that takes the codes of several wallets. */
export default service(atTill(), {
  PaySubmit({ input, world }) {
    const { subMerchantInfo, platformRatio } = (input.umsDivideInputDto ?? {}) as Fields
    if (!subMerchantInfo || Number(platformRatio) !== (100 - shopShare) / 100) return refusal('分账信息不正确')
    if (!counters(world).some(({ terminalNo }) => terminalNo === input.terminalCode)) return refusal('终端号不存在')
    const trade = charge(world, String(input.auth_Code), Number(input.payAmount))
    return typeof trade === 'string' ? refusal(trade) : answer(trade)
  },
  PayQuery({ input, world }) {
    const trade = tradeOf(world, input.out_Trade_No)
    if (!trade) return refusal('商户订单号不存在')
    return isFullyRefunded(trade) ? refusal('已全额退款') : answer(trade)
  },
  PayCancel({ input, world }) {
    const trade = tradeOf(world, input.out_Trade_No)
    if (trade?.state !== 'WAIT_BUYER_PAY') return refusal('没有等待中的付款')
    trade.state = 'TRADE_FAIL'
    return { code: 0, msg: '' }
  },
  PayRefund: giveBack(refundReturn),
  PayAbnormalRefund: giveBack(refund),
  AliPayMerchant: ({ input }) => ({ retcode: 'SUCCESS', retmsg: '', termno: numberAtGateway(input.counterId) }),
})
