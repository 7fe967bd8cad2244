import { serverTime } from '@/common'
import { kept, state } from '@/store'
import { fromLogin } from '../counter/terminal'
import { till } from '../sale/sale'
import { payGatewayApi, tillAtGateway, wholeCents, type TradeResult } from './gateway'
import type { Charge, Refund, Trade, Wallet } from './wallets'

/** What all requests to a wallet's own gateway say. */
const tradeRequest = () => ({
  groupCode: kept.USER_INFO.get()?.groupCode,
  ouCode: till().ouCode,
  shopCode: till().shopCode,
  billType: 'Pos_Sale',
  billNo: '',
  ...tillAtGateway(),
})

/** Which first digits an Alipay code has, where the chain says so. */
const alipayPrefixes = () =>
  String(state.organizationParameter?.FP0002 ?? '')
    .split(',')
    .filter(Boolean)
const startsWithOne = (code: string, prefixes: string[]) => prefixes.some((prefix) => code.startsWith(prefix))

/** Without a state, the result isn't known yet. */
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
  submit: (request: object) => Promise<TradeResult>
  query: (request: object) => Promise<TradeResult>
  giveBack: (request: object) => Promise<unknown>
  extraFields?: object
}

/** What the wallets with a gateway of their own have in common. */
const takesTrades = ({ submit, query, giveBack, extraFields }: Gateway) =>
  ({
    isNamed: () => false,
    submit: async (code, { amount, terminal }) =>
      tradeOf(await submit({ ...tradeRequest(), ...terminal, payAmount: amount, auth_Code: code, ...extraFields })),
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
    giveBack: (number, { amount }) =>
      giveBack({
        ...tradeRequest(),
        terminalCode: fromLogin('terminalNo'),
        out_Trade_No: number,
        trade_no: '',
        out_sn: '',
        refund_Amount: amount,
        out_refund_no: '',
        refund_Reason: '',
      }),
  }) satisfies Partial<Wallet>

const serviceRefund = (number: string, { amount }: Pick<Charge, 'amount'>, refundOf: string) => ({
  ...tradeRequest(),
  out_Trade_No: number,
  trade_no: '',
  out_sn: '',
  out_refund_no: '',
  remark: `${refundOf}(${till().shopName})`,
  refund_Amount: amount,
})

export const aliPay: Wallet = {
  ...takesTrades({
    submit: payGatewayApi.PaySubmit,
    query: payGatewayApi.PayQuery,
    giveBack: payGatewayApi.PayAbnormalRefund,
    extraFields: { body: '' },
  }),
  title: (_method, t) => t('AlipayPayment', '支付宝支付'),
  isForeign: (code) => alipayPrefixes().length > 0 && !startsWithOne(code, alipayPrefixes()),
  async refund({ outTradeNo, refundNo, amount }) {
    await payGatewayApi.PayRefund({
      ...tradeRequest(),
      terminalCode: fromLogin('terminalNo'),
      out_Trade_No: outTradeNo,
      trade_no: '',
      out_sn: '',
      refund_Amount: wholeCents(amount),
      out_refund_no: refundNo,
      refund_Reason: '',
    })
    return {}
  },
  refundService: (number, charge, { refundOf, reason }) =>
    payGatewayApi.PayRefund({ ...serviceRefund(number, charge, refundOf), refund_Reason: reason }),
}

/** The platform whose payments are made on a separate checkout page, and refunded through it. */
const checkoutPage = 26

function refundAtCheckoutPage({ outTradeNo, refundNo, amount }: Refund, sourceBillNo: string) {
  const { ouId, ouCode, shopId, shopCode } = till()
  return payGatewayApi.CheckoutPageRefundRequest({
    groupId: kept.USER_INFO.get()?.groupId,
    ouCode,
    ouId,
    shopCode,
    shopId,
    merBillNo: sourceBillNo,
    merTradeNo: outTradeNo,
    merRefundNo: refundNo,
    uniPayTradeNo: '',
    merRefundTime: serverTime().toISOString(),
    refundAmount: amount,
    notifyUrl: '',
  })
}

export const wechat: Wallet = {
  ...takesTrades({
    submit: payGatewayApi.WechatpaySubmit,
    query: payGatewayApi.WechatpayQuery,
    giveBack: payGatewayApi.WechatAbnormalRefund,
  }),
  title: (_method, t) => t('WechatPayment', '微信支付'),
  isForeign: (code) => startsWithOne(code, alipayPrefixes()),
  refund(refund, sourceBillNo) {
    if (refund.payPlatformId === checkoutPage) return refundAtCheckoutPage(refund, sourceBillNo)
    const { ouId, shopId, shopName, opAreaId } = till()
    const { groupId, timeZoneId } = kept.USER_INFO.get() ?? {}
    return payGatewayApi.UnifiedPaymentRefund({
      groupId,
      timeZone: timeZoneId,
      ouId,
      ouName: state.posLogin?.organizationName,
      opAreaId,
      shopId,
      shopName,
      amount: wholeCents(refund.amount),
      reqSn: refund.outTradeNo,
      payType: 2,
      collectSceneId: 2,
    })
  },
  refundService: (number, charge, { refundOf }) =>
    payGatewayApi.WechatpayRefund({
      ...serviceRefund(number, charge, refundOf),
      refund_Reason: '',
      terminalCode: fromLogin('terminalNo'),
    }),
}
