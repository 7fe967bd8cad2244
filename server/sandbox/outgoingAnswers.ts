import { inEnglish, isNameField } from './inEnglish'

/** Fields of the sandbox's own records. No real service sends them, so the app must not rely on them. */
const inward = new Set([
  // Fields of bills.
  ...['moved', 'movedAt', 'reviewLog', 'auditTime', 'sentTime', 'hasTakenEffect', 'submissions', 'isRecounted'],
  // Fields of users, shops, warehouses and goods.
  ...['onlySystems', 'hasChainMenus', 'alsoFinds', 'slackSince', 'theatreId', 'pace', 'isDefective', 'notFor'],
])

/** These calls return a page of rows without a total, so the last page is recognised by being short or empty. */
const uncounted = new Set(
  [
    'AuvDeviceException/GetAll',
    'AuvOrder/GetOrderList',
    'CrmGiftCardSalesOrderManagement/GetMarketable',
    'CrmIntegralExchtacticManagement/SearchExchtaticCoupons',
    'EvaluativeRule/GetAll',
    'GuiderV2BatchSend/GetAllLogs',
    'GuiderV2Coupon/GetAll',
    'InvoiceReq/GetAll',
    'OmsDnOmniCheckManagement/QueryDnSimpUnique',
    'PictureSpace/GetFilesOfPictureSpace',
    'ProductCodeRuleManagement/GetAllProductCodeRule',
    'PropertyValueManagement/GetSysProValueByCode',
    'SdClassProject/GetSdClasss',
    'SdCounter/GetRetailCounters',
    'SdPosConfig/getInfo',
    'SdSoldout/GetProductList',
    'TaxkindManagement/GetAll',
    'User/GetUsersForEmployeeType',
    'BiProductReport/GetProductAnalysisInfoPage',
  ].map((call) => call.toLowerCase()),
)

/** The image service doesn't say that its answers are JSON. */
export const typeOfAnswer = (call: string) => (/^imageupload\//i.test(call) ? 'text/plain' : 'application/json')

/** Services that write the barcode of goods as `barCode`. All others write `barcode`; tills keep both in their orders. */
const withCapital =
  /^(sale|invdo|invrto|inventoryoccupy|batchinventory|productstoragelocation|sdgrouponreq)(?!.*\/checkstock)/i
const ofTills = /^(sdpos|sdonduty)/i

/** An answer as it leaves the sandbox. `call` is the service and its method. */
export function outward(answer: unknown, { call, language }: { call: string; language?: string }) {
  const isCounted = !uncounted.has(call.toLowerCase())
  const secondName = ofTills.test(call) ? undefined : withCapital.test(call) ? 'barcode' : 'barCode'
  const firstName = secondName === 'barcode' ? 'barCode' : 'barcode'
  return JSON.stringify(answer, function (this: object, name, value: unknown) {
    if (inward.has(name) || (name === 'totalCount' && !isCounted)) return undefined
    if (name === secondName && firstName in this) return undefined
    return language === 'en' && isNameField(name) ? inEnglish(value) : value
  })
}
