import { call, rowsFrom, ServerError } from '@/api'
import { orNothing } from '@/changes'
import { AMONTDECIMAL } from '@/common'
import { divide, subtract } from '@/common/posArithmetic'
import { kept, login, state, type TillLogin } from '@/store'
import { paymentKinds } from '../sale/payment'
import { till } from '../sale/sale'
import { briefly, learnt } from './learnt'

/** Which gateway takes a kind of payment in this shop. */
interface Channel {
  payTypeId: number
  payPlatformId: number
  merchantNo?: string
  subMerchantNo?: string
}
const channels = learnt(async () => {
  const { ouId, shopId, opAreaId } = till()
  return rowsFrom<Channel>(
    await call.get('pay', 'APIParameter/CheakPayFastPayDetailInfo', { ouId, shopId, opareaId: opAreaId }, briefly),
  )
})
/**
 * No payment or refund starts before the gateways are known: it could go through the wrong one. A chain whose service lacks
 * this request takes money all the same.
 */
export const CheakPayFastPayDetailInfo = {
  ...channels,
  known: async () => (await orNothing(channels.known())) ?? [],
}

export const fromLogin = (name: keyof TillLogin) => String(state.posLogin?.[name] ?? '')

/** The counter's number at the gateway, which is given to it with its first payment. */
async function UniversalBindingTerminalNumber(payPlatformId: number) {
  if (fromLogin('allinpayTerminalNumber')) return fromLogin('allinpayTerminalNumber')
  const { ouId, ouCode, shopId, shopCode, counterId } = till()
  const request = {
    groupCode: kept.USER_INFO.get()?.groupCode,
    ouCode,
    shopCode,
    ouId,
    shopId,
    counterId,
    billType: '',
    device_info: '',
    billNo: '',
    body: '',
    remark: '',
  }
  const isGroupMode = payPlatformId === 18
  const { retcode, retmsg, termno } = await call.post<{ retcode: string; retmsg?: string; termno: string }>(
    'pay',
    isGroupMode ? 'PayManagementGather/AliPayMerchant' : 'Alipay/AliPayMerchant',
    isGroupMode ? { ...request, isGroupMode } : request,
    { quiet: true },
  )
  if (retcode !== 'SUCCESS') throw new ServerError(retmsg ?? '')
  login({ ...state.posLogin, allinpayTerminalNumber: termno })
  await call.post('basicPort', 'SdCounter/UpdateCounterTermno', { id: counterId, terminalNo: termno }, { quiet: true })
  return termno
}

/** The terminal numbers under which this kind of payment is taken. */
export async function JudgingConnectivity(payTypeId: number) {
  const channels = await CheakPayFastPayDetailInfo.known()
  const bound = channels.find((channel) => channel.payTypeId === payTypeId && [5, 18].includes(channel.payPlatformId))
  if (!bound) return { terminalCode: fromLogin('terminalNo'), counterDeviceCode: '' }
  return {
    terminalCode: await UniversalBindingTerminalNumber(bound.payPlatformId),
    counterDeviceCode: fromLogin('terminalNo'),
  }
}

/** How the platform and the shop share a payment, where they do. */
export async function UnionPayDistribution() {
  const { UnionPayAccountAllocationSettings, SubMerchantAccountSharing, StoreDistributionRatio } =
    state.otherStoreInformation ?? {}
  if (!UnionPayAccountAllocationSettings) return null
  const channels = await CheakPayFastPayDetailInfo.known()
  if (!channels.some(({ payTypeId, payPlatformId }) => payTypeId === paymentKinds.aggregated && payPlatformId === 10))
    return null
  return {
    subMerchantInfo: SubMerchantAccountSharing,
    isOpenDivide: true,
    platformRatio: AMONTDECIMAL(divide(subtract(100, Number(StoreDistributionRatio)), 100), 2),
  }
}
