import type { World } from './world'

/** How another service sends a field: under another name, as null, as an empty list, or not at all (''). */
type Told = Record<string, string | null | never[]>

const jointGift: Told = { mcJointGiftActId: 'activityId', mcJointGiftActName: 'activityName' }
const lineOfOrder: Told = { skuId: 'skuID', employeeId: 'employeeID', barCode: 'barcode', saleTypeID: 'saleTypeId' }

/** Fields that no contract names for certain, and how another service may send them, by call. */
const otherNames: Record<string, Told> = {
  'SdPosOrder/GetAppQueryOnDutyInfo': {
    ...lineOfOrder,
    ...jointGift,
    outTradeNo: 'out_trade_no',
    depositRespondCode: 'storedValueRespondCode',
    dischargeIntegral: '',
    roundDigitNum: null,
    roundStyle: null,
  },
  'SdPosCacheorder/QuestCacheOrder': { mbName: '' },
  'SdPosCacheorder/Get': {
    ...lineOfOrder,
    ...jointGift,
    activiteId: 'activityId',
    activiteTypeId: 'activityTypeId',
    activiteId1: 'activityId1',
    activiteTypeId1: 'activityTypeId1',
    isGifProduct: '',
  },
  'SdPosConfig/getInfo': { isAutoAct: '' },
  'SdPosDownPayment/GetPosOrderDtl': {
    posAmount: 'amount',
    paymentType: 'payTypeID',
    paymentTypeName: 'payTypeName',
    currencyId: 'currencyID',
    currencyName: 'currencyIName',
    type: '',
    name: '',
  },
  'CurrencyManagement/GetCurrencyByOu': { symbol: null, currencySymbol: null },
  'PaymentManagement/GetPaymentListForPos': { currencySymbol: null },
  'CrmMemberRechargeRecordManagement/GetALLRechargeDaybDic': { outTradeNo: 'transNo' },
  'application/query': { specs: [], propertys: [] },
}

const otherNamesSwitch = (world: Pick<World, 'keep'>) => world.keep('otherNames', () => ({ isOn: false }))
export const useOtherNames = (world: Pick<World, 'keep'>) => void (otherNamesSwitch(world).isOn = true)

/** An answer as the chain's service would send it. `text` is the sandbox's own answer. */
export function inOtherNames(world: Pick<World, 'keep'>, call: string, text: string): string {
  const names = otherNamesSwitch(world).isOn && otherNames[call]
  if (!names) return text
  return JSON.stringify(JSON.parse(text), (_name, value: unknown) =>
    value && typeof value === 'object' && !Array.isArray(value) ? renamed(value, names) : value,
  )
}

function renamed(record: object, names: Told) {
  const fields = { ...record } as Record<string, unknown>
  for (const [name, replacement] of Object.entries(names)) {
    if (!(name in fields)) continue
    if (typeof replacement !== 'string') fields[name] = replacement
    else {
      if (replacement) fields[replacement] = fields[name]
      delete fields[name]
    }
  }
  return fields
}
