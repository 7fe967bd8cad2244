import { service } from '../service'
import { atTill } from './access'
import { charge, isFullyRefunded, refund, tradeOf, type Trade } from './gateway'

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
  const giveBack = ({ input, world }: Parameters<ReturnType<typeof service>['methods'][string]>[0]) => {
    const trade = find(world, input.out_Trade_No)
    const fault = refund(world, trade, Number(input.refund_Amount), String(input.out_refund_no ?? ''))
    return fault ? refusal(fault) : { ...answer(trade!), refund_Amount: input.refund_Amount }
  }
  return service(atTill(), {
    Submit({ input, world }) {
      const trade = charge(
        world,
        String(input.auth_Code),
        Number(input.payAmount),
        wallet,
        Number(input.paymentSource) === 1,
      )
      return typeof trade === 'string' ? refusal(trade) : answer(trade)
    },
    Query({ input, world }) {
      const trade = find(world, input.out_Trade_No)
      if (!trade) return refusal('商户订单号不存在')
      return isFullyRefunded(trade)
        ? { ...answer(trade), trade_state: 'TRADE_CLOSED', error_Msg: '已全额退款' }
        : answer(trade)
    },
    Refund: giveBack,
    AbnormalRefund: giveBack,
    AliPayMerchant: ({ input }) => ({ retcode: 'SUCCESS', retmsg: '', termno: `TN${String(input.counterId)}` }),
  })
}
