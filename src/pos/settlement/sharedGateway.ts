import { kept, state } from '@/store'
import { CheakPayFastPayDetailInfo, fromLogin, JudgingConnectivity, UnionPayDistribution } from '../counter/terminal'
import { paymentKinds } from '../sale/payment'
import { till } from '../sale/sale'
import { payGatewayApi, tillAtGateway, wholeCents, type GatherPayResult } from './gateway'
import { rest } from './pollTrade'
import type { Trade, Wallet } from './wallets'

const gatherStates: Record<number, Trade['state']> = { 0: 'paid', 3: 'waiting' }
const gathered = ({
  code,
  amount = 0,
  out_Trade_No = '',
  payTermType,
  trade_no,
  out_sn,
  trade_Date,
  msg,
}: GatherPayResult): Trade => ({
  state: gatherStates[Number(code ?? 3)] ?? 'failed',
  amount: Number(amount),
  out_Trade_No,
  payTermType,
  trade_no,
  out_sn,
  trade_Date,
  message: msg,
})

/** What all requests to the gateway for several wallets say. */
async function gatherRequest() {
  const { ouId, ouCode, shopId, shopCode, shopName, counterId } = till()
  const { longitude, latitude } = state.otherStoreInformation ?? {}
  return {
    ...tillAtGateway(),
    groupId: kept.USER_INFO.get()?.groupId,
    ouId,
    ouCode,
    ouName: fromLogin('organizationName'),
    shopId,
    shopCode,
    shopName,
    body: tillAtGateway().remark,
    counterId,
    longitude,
    latitude,
    umsDivideInputDto: await UnionPayDistribution(),
    paymentSource: undefined,
    counterModelNumber: '',
    storeId: '',
    terminalCode: '',
  }
}

const terminalCode = async () => (await JudgingConnectivity(paymentKinds.aggregated)).terminalCode
/** Platforms that look a payment up by the wallet that has paid. */
const byWallet = [16, 19]

/** This way to pay takes the codes of several wallets: the gateway tells them apart. */
export const aggregated: Wallet = {
  title: ({ paymentName }) => paymentName,
  isForeign: () => false,
  isNamed: () =>
    !!CheakPayFastPayDetailInfo.now()?.some(
      ({ payTypeId, payPlatformId }) => payTypeId === paymentKinds.aggregated && byWallet.includes(payPlatformId),
    ),
  submit: async (code, { amount, terminal }) =>
    gathered(
      await payGatewayApi.AggregatedPayment.submit({
        ...(await gatherRequest()),
        ...terminal,
        counterModelNumber: fromLogin('posTerminalNo'),
        storeId: fromLogin('posBranchNo'),
        payAmount: amount,
        auth_Code: code,
        orderAmount: amount,
        oriG_TRACE_NO: '',
      }),
    ),
  query: async (number, { due }, { payTermType = '', isLater, origDate = '' } = {}) =>
    gathered(
      await payGatewayApi.AggregatedPayment.query({
        ...(await gatherRequest()),
        terminalCode: await terminalCode(),
        out_Trade_No: number,
        out_Sn: '',
        orderAmount: due,
        payTermType,
        ...(isLater && { isBarcode: true, cardTraceNo: '', origDate }),
      }),
    ),
  giveBack: async (number, { amount }, { payTermType = '', origDate = '' } = {}) =>
    payGatewayApi.AggregatedPayment.PayAbnormalRefund({
      ...(await gatherRequest()),
      terminalCode: await terminalCode(),
      out_Trade_No: number,
      refundAmount: amount,
      refundNo: '',
      orderAmount: amount,
      isBarcode: true,
      cardTraceNo: '',
      origDate,
      payTermType,
    }),
  async refund({ outTradeNo, refundNo, amount, orderAmount = amount, payTermType }) {
    // Only the gateway knows the full amount that was paid: an order after an exchange has only its part of it.
    const tradeQuery = aggregated.query(outTradeNo, { due: orderAmount }, { payTermType, isLater: true })
    // The customer waits for the money, and not for this.
    const trade = await Promise.race([tradeQuery.catch(() => undefined), rest(5000).then(() => undefined)])
    await payGatewayApi.AggregatedPayment.refund({
      ...(await gatherRequest()),
      terminalCode: await terminalCode(),
      out_Trade_No: outTradeNo,
      refundAmount: wholeCents(amount),
      refundNo,
      orderAmount: Math.max(wholeCents(orderAmount), trade?.amount || 0),
      isBarcode: true,
      cardTraceNo: '',
      origDate: '',
      payTermType: payTermType ?? '',
    })
    return {}
  },
  refundService: null,
}
