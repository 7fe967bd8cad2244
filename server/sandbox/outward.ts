/** How the sandbox keeps its own records: no service tells these fields, so nobody may count on them. */
const inward = new Set([
  // Of bills.
  ...['moved', 'movedAt', 'reviewLog', 'auditTime', 'sentTime', 'hasTakenEffect', 'submissions', 'isRecounted'],
  // Of users, shops, warehouses and goods.
  ...['onlySystems', 'hasChainMenus', 'alsoFinds', 'slackSince', 'theatreId', 'pace', 'isDefective', 'notFor'],
])

/** These answer a page of rows without saying how many there are: the last page is an empty one, or a short one. */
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

/** What the states of records are called in English. The app shows most of these words as they come. */
const english: Record<string, string> = {
  未送审: 'Draft',
  已送审: 'In approval',
  已审核: 'Approved',
  已退审: 'Refused',
  已生效: 'In effect',
  已作废: 'Void',
  已终止: 'Ended',
  未调出: 'Not shipped',
  已调出: 'Shipped',
  已调入: 'Received',
  待备货: 'To be prepared',
  已确认: 'Confirmed',
  等待机器人: 'Waiting for a robot',
  配送中: 'On its way',
  异常: 'In trouble',
  人工配送中: 'Being brought by hand',
  已完成: 'Completed',
  已取消: 'Cancelled',
}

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
    return language === 'en' && /(status|state)Name$/i.test(name) ? (english[String(value)] ?? value) : value
  })
}
