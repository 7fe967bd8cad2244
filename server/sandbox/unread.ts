import { Plain, type Fields, type Request } from './service'
import { unexamined } from './unexamined'

/** What the app always sends and means nothing here: to any service, or to one of this name, its calls, or a single one. */
const meaningless: Record<string, string> = {
  // The page that asks, and how.
  all: 'routeName route url moduleUrl moduleId systemId isApp appFirstScreen appFirstScreenHeader debounce containOoss sorting',
  documents: 'shopDecorateApplyFormAddHeader shopDecoratePlanFormAddHeader shopDecorateAcceptanceFormHeader',
  // Who asks, which his token says; and when and how he has reviewed something, which the engine knows.
  whoever: 'groupId groupCode userId userCode terminalType property checkTime checkResult',
  // Sums are asked for with the page of their list, and some periods by their kind beside their days.
  sums: 'skipCount maxResultCount dateType dateTypeId isQueryTotal isQueryDownPayment isQueryTheme isSalerToSelectQuery',

  // A bill is sent whole, and reviewed by its number: what the engine writes of it stays.
  Create: 'isNotLoadSku',
  Update:
    'billCode billDate auditBy auditTime businessStatus createdBy createdTime createrId modifiedBy modifiedTime hasDtl inQty outQty inAmount outAmount',
  AppUpdate: 'billCode billDate concurrencyStamp countStatus createdBy createdTime createrId',
  Send: 'billCode createdBy',
  Audit: 'billCode createdBy isArap',
  CheckAuditPermission: 'id createdBy',

  // What is offered is enabled anyway.
  'ContactSupplierManagement/GetSupplierPage': 'status',
  'EmployeeManagement/GetAllListForSelect': 'status employeeStatus',
  'ShopManagement/GetAllForSelect': 'status operatingStatuss filterCloesShop',
  'StockManagement/GetAllForSelect': 'status',
  'EmployeeManagement/GetListForSelect': 'status',
  'OpAreaManagement/GetTreeByOuId': 'ouIds status',
  'OuManagement/GetTreeWithOuType': 'ouType status',
  'PropertyValueManagement/GetValueList': 'status',
  'ProductCodeRuleManagement/GetAllProductCodeRule': 'status',
  'CategoryManagement/GetCategoryTree': 'status',
  'PaymentManagement/GetPaymentListForPos': 'status memberOuId',

  // The chain has set the same for all its shops and counters.
  'BasDualScreenManagement/GetPosDualScrpv': 'opAreaId',
  'BasParaConfig/GetParaByOuIdAndShopId': 'shopId',
  'BasParaConfig/GetParasByCodes': 'ouId shopId',
  'CurrencyManagement/GetCurrencyByOu': 'ouId',
  'SdShopBrand/GetAlls': 'shopId',
  'TagLibraryManagement/GetAllTag': 'tagType',
  'McGetPosShopConfig/GetPosSaleOpenPara': 'opAreaId',
  'SdPosConfig/GetPosSaleOpenPara': 'opAreaId shopId',
  'APIParameter/CheakPayFastPayDetailInfo': 'opAreaId',
  'InvoicePlatform/GetPlatShopConfig': 'isWebApi',
  'BasParaConfig/GetParaGrpcByCode': 'ouId',
  'SdPosConfig/getInfo': 'printTypeId',
  'SdPosConfig/GetTemplateList': 'ouId printTypeId',
  'SdPosConfig/GetPrintTemplateInfo': 'counterId mobileTemplateType printTypeId',
  'SdSoldout/GetPosSoldoutProductInvQty': 'counterId',
  'SdSoldout/GetPosSoldoutSkuInvQty': 'counterId',

  // One member centre holds all members, and a wallet's payment is known by its number.
  ActivityRechargeManagement: 'channelId channelTypeId memberCenterId memberId opAreaId ouId',
  CrmGiftCardSalesOrderManagement: 'collecOuId collecShopId memberCenterId openCollec personnelId saleType',
  CrmMemberRechargeRecordManagement: 'memberCenterId ouIds',
  DenominationManagement: 'memberCenterId memberId platform',
  MemberManagement: 'isNormal memberCenterId',
  Alipay: 'billType counterDeviceCode device_info isOverTime ouCode refund_reason remark shopCode terminalCode',
  Wechat: 'billType counterDeviceCode device_info isOverTime ouCode refund_reason remark shopCode terminalCode',

  // More columns than these there are always.
  InventoryOccupyReportManagement: 'invInventoryType isRetailPrice isTransportation',

  // Its promotions hold for everybody, and on any day.
  'AreaVipPriceProject/RedisAreaVipPrice': 'gradeIdGradeName memberDiscount vipRule',
  'McJointGiftActManagement/GetMcJointGiftActs': 'activityDateTime memberInfo',
  'Price/GetPosProductPage': 'itemClassList saleDate shopId',
  'Price/GetProductInfoByBarcodeSinge': 'itemClassList opAreaId shopId',
  'SalesPromotion/GetActBalance': 'activiteyTypeId businessDate isReplace opAreaId sd0054ParaValue',
  'SalesPromotion/GetBestWholeAct': 'activiteyTypeId businessDate opAreaId sd0054ParaValue',
  'SalesPromotion/GetRedisAllActivite': 'activiteyTypeId businessDate memberModel opAreaId sd0054ParaValue',

  // How a till, a phone or a page goes about it.
  'AuvOrder/TriggerCreateOrder': 'orderSource isEnablePassword',
  CrmCouponSend: 'isOccupy memberCenterOuId memberId ouId coupons',
  CrmCouponUsage: 'sourceTag',
  CrmGiftCardManagement: 'collecOuId collecShopId filter ouId status type',
  CrmIntegralExchangeManagement:
    'channelType classCode createBy isCheck memberCenterOuId memberId personalId plantformId',
  CrmIntegralExchangeRecordManagement: 'memberCenterOuId queryType',
  CrmIntegralExchtacticManagement: 'channelId channelTypeId memberId opAreaId ouId sourceTypeId',
  MemberGradeManagement: 'memberCenterId',
  MemberRechargeManagement: 'billTypeId channelTypeId rechargeDiscount rechargeSource rechargeTypeid terminalNo',
  CrmActivityVerification: 'shopIdOuId',
  FileTransfer: 'isPrivateBucket uploadDirectory',
  ModuleManagement: 'isMapCommonFunction',
  MsgBillconfig: 'billTypeId isSetCach isTotal ouId',
  'OuManagement/GetOusByTypePage': 'ouType filterStatus',
  'SdCounter/UpdateCounterTermno': 'terminalNo',
  SdQrFood: 'foodConfigId productRang',
  'SdPosOrder/BatchUpdateQrFoodStatus': 'assigneeTerm counterId shopId',
  'SdPosOrder/UpdateQrFoodStatus': 'assigneeTerm billCodeOrCode billDateStartTime billDateEndTime counterId shopId',
  'SdPosOrder/QueryQrFoodOrderCountNew': 'billTypeIds isNewOrder',
  'SdPosOrder/QueryQrFoodOrderList': 'saleTypeId',
  'SdPosDownPayment/GetPosOrderDtl': 'classCode',
  'SdPosDownPayment/GetPosOrderDtlSaleSum': 'classCode',
  'SdPosShiftHandover/GetPosSaleData': 'classCode',
  User: 'type',
  'find/userContacts': 'pageNum pageSize',
  'grid/header': 'module_id',
  'managerPage/service': 'tapType',
  'managerPage/updateProportion': 'roleType',
  'page/query': 'page size status',
  // It is always this year's.
  'membercontribution/membercontributionNew': 'sDate eDate saleType',

  // A log that nobody reads.
  'CrmBillSyncLog/Create': 'isSuccess requestData requestUrl responseData',
  'SdPosOrder/AddLogInfo': 'log',
  'McNotifyRecordAppservice/Notify': 'cashierId classId counterId',
  'Template/SendMiniSubscribeMsg': 'appId',
}
const names = (of: string[]) =>
  new Set(of.flatMap((key) => [meaningless[key], unexamined[key]].join(' ').toLowerCase().split(' ')))
const everywhere = names(['all', 'documents', 'whoever', 'sums'])

/** -1 asks for all, as 0 does. */
const isFilled = (value: unknown): boolean =>
  Array.isArray(value)
    ? value.some(isFilled)
    : !!value && (typeof value === 'object' || !['0', '-1', 'false'].includes(String(value)))

/** A name beside its number is for the eye; and an organisation is that of the shop, counter or bill beside it. */
function isSaid(name: string, filled: string[]) {
  const has = (...others: string[]) => others.some((other) => filled.includes(other))
  const stem = name.slice(0, -4)
  if (name.endsWith('name'))
    return has(...['', 'id', 'ids', 'idlist', 'code', 'list'].map((end) => stem + end), name.slice(0, -6))
  return (
    /^ou(id|ids|idlist|code)$/.test(name) &&
    has('id', 'ids', 'shopid', 'shopids', 'stockid', 'stockids', 'counterid', 'billcode')
  )
}

interface Asked {
  filled: Set<string>
  read: Set<string>
}
/** Of those that were found each has passed every condition; where nothing is found, some may not have been looked at. */
function isEmpty(answer: unknown): boolean {
  if (answer instanceof Plain) return isEmpty(answer.body)
  if (!answer || typeof answer !== 'object') return answer === null || answer === false
  if (Array.isArray(answer)) return !answer.length
  const { items, data, pagedResultDtoList } = answer as Fields
  const rows = [items, data, pagedResultDtoList].find((part) => part !== undefined)
  return rows !== undefined && isEmpty(rows)
}

/** By the calls: one reads what another has no use for. */
const asked = (world: Pick<Request['world'], 'keep'>) => world.keep('askedFields', () => new Map<string, Asked>())

/** What each call was asked and has never looked at. */
export const unreadFields = (world: Pick<Request['world'], 'keep'>) =>
  [...asked(world)].flatMap(([call, { filled, read }]) => {
    const unread = [...filled].filter((name) => !read.has(name))
    return unread.length ? [`${call}: ${unread.join(', ')}`] : []
  })

/**
 * A request that notes which of its fields are read. Once it is answered, `tell` remembers the filled ones that were not: a
 * service that ignores what it is asked gives a wrong answer, which looks like a right one.
 */
export function noted(request: Request, path: string) {
  const { input, body, world } = request
  // Without the number of a record behind it.
  const call = path
    .replace(/\/\d+$/, '')
    .split('/')
    .slice(-2)
    .join('/')
  const known = asked(world).get(call) ?? { filled: new Set(), read: new Set() }
  asked(world).set(call, known)
  const watched = <T extends object>(fields: T) =>
    new Proxy(fields, {
      get(record, name) {
        if (typeof name === 'string') known.read.add(name.toLowerCase())
        return Reflect.get(record, name)
      },
      has(record, name) {
        if (typeof name === 'string') known.read.add(name.toLowerCase())
        return Reflect.has(record, name)
      },
    })
  const isRecord = !!body && typeof body === 'object' && !Array.isArray(body)
  return {
    request: { ...request, input: watched(input), body: isRecord ? watched(body) : body },
    tell(answer: unknown) {
      if (isEmpty(answer)) return
      const filled = Object.entries(input as Fields).flatMap(([name, value]) =>
        isFilled(value) ? name.toLowerCase() : [],
      )
      const own = names([call, ...call.split('/')])
      const unread = filled.filter(
        (name) => ![known.read, known.filled, everywhere, own].some((set) => set.has(name)) && !isSaid(name, filled),
      )
      for (const name of unread) known.filled.add(name)
      if (unread.length) console.warn(`sandbox: ${call} never reads ${unread.join(', ')}`)
    },
  }
}
