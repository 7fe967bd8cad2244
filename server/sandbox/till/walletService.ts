import { service, type Method } from '../service'
import { atTill } from './access'
import { charge, isFullyRefunded, refund, refundReturn, tradeOf, type Trade } from './gateway'
import { counters, numberAtGateway } from './tills'

const answer = ({ number, amount, state, date }: Trade) => ({
  code: 0,
  msg: '',
  error_Msg: state === 'TRADE_FAIL' ? '顾客取消了付款' : '',
  trade_state: state,
  out_Trade_No: number,
  trade_no: `W${number}`,
  out_sn: number,
  trade_Amount: amount,
  trade_Date: date,
})
const refusal = (error_Msg: string) => ({ code: 1, error_Msg, trade_state: 'TRADE_FAIL' })

/** The gateway of one wallet. */
export const walletService = (wallet: Trade['wallet']) => {
  const find = (world: Parameters<typeof tradeOf>[0], number: unknown) => {
    const trade = tradeOf(world, number)
    return trade?.wallet === wallet ? trade : undefined
  }
  const giveBack =
    (refundAs: typeof refund): Method =>
    ({ input, world }) => {
      const trade = find(world, input.out_Trade_No)
      const fault = refundAs(world, trade, Number(input.refund_Amount), String(input.out_refund_no ?? ''))
      return fault ? refusal(fault) : { ...answer(trade!), refund_Amount: input.refund_Amount }
    }
  return service(atTill(), {
    Submit({ input, world }) {
      const isForService = Number(input.paymentSource) === 1
      // A chain that has set up no gateways takes all payments under the counter's own number.
      const terminals = counters(world).flatMap(({ id, terminalNo }) => [terminalNo, numberAtGateway(id)])
      // Services are also sold on phones, which have no number.
      if (!(isForService && !input.terminalCode) && !terminals.includes(input.terminalCode))
        return refusal('终端号不存在')
      const trade = charge(world, String(input.auth_Code), Number(input.payAmount), wallet, isForService)
      return typeof trade === 'string' ? refusal(trade) : answer(trade)
    },
    Query({ input, world }) {
      const trade = find(world, input.out_Trade_No)
      if (!trade) return refusal('商户订单号不存在')
      return isFullyRefunded(trade)
        ? { ...answer(trade), trade_state: 'TRADE_CLOSED', error_Msg: '已全额退款' }
        : answer(trade)
    },
    Refund: giveBack(refundReturn),
    AbnormalRefund: giveBack(refund),
    AliPayMerchant: ({ input }) => ({ retcode: 'SUCCESS', retmsg: '', termno: numberAtGateway(input.counterId) }),
  })
}
