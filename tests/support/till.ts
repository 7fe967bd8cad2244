// Imported here, outside the first test's time limit.
import '@/pages/till/payment/PaymentPage.vue'
import '@/pages/till/cashier/TillSplitView.vue'
import { plain, type Replies, type Sent } from './backEnd'
import { storeUser } from './openPage'

/** A till that is signed in, for today. */
export const login = {
  organizationID: 3,
  shopID: 11,
  shopName: '人民路店',
  stockID: 21,
  counterId: 111,
  counterName: '1 号收银台',
  employeeTypeID: 9,
  employeeTypeName: '李敏',
  shiftsId: 1,
  shiftsName: '早班',
  /** A getter, because tests may run past midnight. */
  get signedInOn() {
    return new Date().toDateString()
  },
}
const shirt = { productId: 1, skuId: 11, productName: '上衣', barcode: '6901', retailPrice: 100, saleDate: '' }
const goods: Record<string, object> = {
  6901: shirt,
  6902: { ...shirt, skuId: 12, productName: '戒指', barcode: '6902', uniqueMgt: true },
  6903: { ...shirt, skuId: 13, productName: '售罄的帽子', barcode: '6903' },
}
const off = {
  isOpenBuylimitProject: false,
  isOpenPositivePriceSaleProject: false,
  isSoldout: false,
  isOpenPosShowProperty: false,
  isOpenBundleActivity: false,
  isOpenWholeActivity: false,
  isOpenJointGiftActivity: false,
}
/** Replies that switch on these features of the shop, such as promotions. */
export const opens = (...names: string[]): Replies => {
  const switches = { ...off, ...Object.fromEntries(names.map((name) => [name, true])) }
  const services = ['SdPosConfig', 'McGetPosShopConfig', 'SdGetPosConfig']
  return Object.fromEntries(services.map((service) => [`${service}/GetPosSaleOpenPara`, switches]))
}
const parameter = (paraValue: string) => ({ paraValue, tempPara: '' })

/**
 * The replies to all requests that a till sends before it opens, and three articles: 6901 is in stock, each piece of 6902 has
 * a code, and 6903 is sold out.
 */
export const shop: Replies = {
  'BasParaConfig/GetParaByOuIdAndShopId': {
    SD0025: parameter('0'),
    SD0026: parameter('0'),
    SD0027: parameter('2'),
    SD0028: parameter('2'),
    SD0087: parameter('2'),
  },
  'BasParaConfig/GetParasByCodes': [{ paraCode: 'SD0175', paraValue: '3' }],
  'EmployeeManagement/GetAllListForSelect': [{ id: storeUser.employeeId, employeeCode: 'E1', employeeName: '李敏' }],
  'ShopManagement/Get': { id: 11 },
  'OuManagement/GetTreeWithOuType': [],
  'ModuleManagement/GetButtonPermission': { NormalSales: 1 },
  'PaymentManagement/GetPaymentListForPos': [
    { id: 901, payTypeid: 0, paymentName: '现金', currencyId: 1, currencyName: '人民币' },
  ],
  'CurrencyManagement/GetCurrencyByOu': { id: 1, currencyName: '人民币', symbol: '￥' },
  'SdPosConfig/GetPosSaleOpenPara': off,
  'McGetPosShopConfig/GetPosSaleOpenPara': off,
  'SdGetPosConfig/GetPosSaleOpenPara': off,
  'Price/GetProductInfoByBarcodeSinge': ({ fields }: Sent) => goods[String(fields.barCode)] ?? null,
  'HubInvPhysicalManagement/QueryInvQty': ({ fields }: Sent) =>
    (fields.queryInvQtyDtos as { skuId: number }[]).map(({ skuId }) => ({ skuId, invQty: skuId === 13 ? 0 : 5 })),
  'SdPosCacheorder/QuestCacheOrderCount': 0,
  'SdPosOrder/GetBillCode': 'XS1',
  // The goods beside the cart, on a tablet.
  'Price/GetPosProductPage': { items: [], totalCount: 0 },
  'SdShopBrand/GetAlls': [],
  'SdCounter/GetPosCustomPropertyValues': null,
  'CategoryManagement/GetCategoryTree': plain([]),
  'TagLibraryManagement/GetAllTag': [],
  'RetailLog/AddPosError': null,
  'ProductCombineManagement/GetCombineItemsBySkuIds': {},
  'SdPosConfig/GetMemberServerConfig': null,
  'SdPosConfig/getInfo': { items: [] },
  'SdCounter/GetCounterPrintList': [],
  'SysSystemManagement/GetAllList': [],
  'APIParameter/CheakPayFastPayDetailInfo': [],
}

export const wallets = [
  { id: 906, payTypeid: 2, paymentName: '支付宝', currencyId: 1, currencyName: '人民币' },
  { id: 901, payTypeid: 0, paymentName: '现金', currencyId: 1, currencyName: '人民币' },
]
