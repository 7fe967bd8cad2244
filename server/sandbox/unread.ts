import { noDate } from './emptyValues'
import { Plain, type Fields, type Request } from './service'

/** Fields that the app always sends but that mean nothing here: for all services, for one, for its calls, or for a single call. */
const meaningless: Record<string, string> = {
  // Fields that name the requesting page.
  all: 'routeName route url moduleUrl moduleId systemId isApp appFirstScreen appFirstScreenHeader debounce containOoss sorting',
  documents:
    'shopDecorateApplyFormAddHeader shopDecoratePlanFormAddHeader shopDecorateAcceptanceFormHeader preOpeningShopAddHeader',
  // Fields that name the user, whom the token already identifies, and details of a review, which the engine knows.
  whoever: 'groupId groupCode userId userCode terminalType property checkTime checkResult',
  // Totals are requested with the page of their list, and some periods by their type as well as their days.
  sums: 'skipCount maxResultCount dateType dateTypeId isQueryTotal isQueryDownPayment isQueryTheme isSalerToSelectQuery',

  // Bills are sent completely, and reviewed by their number, so fields that the engine writes are ignored.
  Create: 'businessStatus isNotLoadSku outStatus',
  Update:
    'billCode billDate auditBy auditTime businessStatus createdBy createdTime createrId modifiedBy modifiedTime hasDtl inQty outQty inAmount outAmount inStatus outStatus statusName inBillStatusName outBillStatusName',
  AppUpdate:
    'billCode billDate concurrencyStamp countStatus createdBy createdTime createrId modifiedBy modifiedTime hasDtl statusName countNegativeEnabled countPositiveEnabled countZeroEnabled firstCountDate firstCounter firstQty invTime remark scopeId secondCountEnabled stockId stockcountTypeId zoning',
  InvStockcountManagement: 'stockTypeId',
  'InvDefectreqManagement/Update': 'qty',
  'InvOtherOutManagement/Update': 'sBillNo sBillTypeid',
  'InvStockingListManagement/UpdateMarst': 'auvCount billCode createdBy createdTime ouStockName outOuId qty statusName',
  // The receiving side of a transfer only writes its own fields.
  'InvMoveInManagement/Update':
    'adAreaLevel1 adAreaLevel2 adAreaLevel3 completeAddress inCreatedBy inCreaterId inOuId inStockId logisticsId manualCode moveTypeId outBillStatus outDate outOuId outStockId receiverName receiverPhone remark transportModeId',
  Send: 'billCode createdBy',
  Audit: 'billCode createdBy isArap',
  CheckAuditPermission: 'id createdBy',

  // Fields that requests send under two names, of which a service may know only one, and fields that are the same for
  // every circulation.
  'BuyOutOrder/Send': 'id',
  'BuyOutOrder/Audit': 'id',
  'InvDefectreqManagement/Circulation': 'isBatch isAppSource',
  // All customers pay the same for materials.
  'Price/GetPropWholePrice': 'ouId contactId currencyId',

  // Lists to choose from never have disabled entries, so they ignore this filter.
  'ContactSupplierManagement/GetSupplierPage': 'status',
  'EmployeeManagement/GetAllListForSelect': 'status employeeStatus',
  // Reports never offer shops of other users, so they ignore these filters.
  'ShopManagement/GetAllForSelect': 'status operatingStatuss filterCloesShop dataPermission',
  'StockManagement/GetAllForSelect': 'status',
  'EmployeeManagement/GetListForSelect': 'status',
  'OpAreaManagement/GetTreeByOuId': 'ouIds status',
  'OuManagement/GetTreeWithOuType': 'ouType status unfilterByRole',
  'PropertyValueManagement/GetValueList': 'status',
  'ProductCodeRuleManagement/GetAllProductCodeRule': 'status',
  'CategoryManagement/GetCategoryTree': 'status',
  'PaymentTermManagement/GetAll': 'status',
  'CurrencyManagement/GetAll': 'status',
  'PropertyValueManagement/GetPropertyId': 'status',
  BasFlterConfigApplication: 'isEnabled',
  'Role/GetAll': 'ouId status',
  'UserGroup/GetAll': 'ouId status',
  'PaymentManagement/GetPaymentListForPos': 'status',
  'PropertyManagement/GetPropertyByType': 'isReqAvailable',
  'GuiderV2MemberService/GetAllTags': 'wxShowEnable',
  ScTargetDisplay: 'isDisplayShow',
  'AuvVendor/GetAll': 'status',
  'BasExpenseItemOuManagement/GetAllData': 'isShopExpense status',
  'BuyOutManagementAppServer/GetBuyOut': 'buyStatus effectiveTime shopId',

  // The chain has set the same for all its shops and counters.
  'BasDualScreenManagement/GetPosDualScrpv': 'opAreaId',
  'BasParaConfig/GetParaByOuIdAndShopId': 'shopId',
  'BasParaConfig/GetParasByCodes': 'ouId shopId isGroupMax',
  'CurrencyManagement/GetCurrencyByOu': 'ouId',
  'AdAreaManagement/GetTree': 'countryId',
  'FinanceClass/GetFinances': 'ouIds searchType',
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
  SdSoldout: 'counterId',
  'OmsDnOmniManagement/Print': 'ouId',
  'Price/GetNewRetailAndWholePrice': 'contactId ouId secondaryCustomerMarkup',
  'Price/GetRetailPrice': 'ouId',
  'ProductUnitManagement/GetBasProductUnitFactor': 'unitType',
  'ReturnReason/GetReturnReasonDtlList': 'returnType status',
  'ScSplitAccount/GetAll': 'ouId',
  'ScTargetDisplay/GetAllList': 'ouId',
  'ShopMat/CheckProductRestrict': 'billDate propOptionsId type',
  'SpecgroupManagement/GetAllSepcGroupGrpc': 'categoryId',
  'setting/query': 'ouId',
  'AdAreaManagement/GetListByAdAreaId': 'ouId',
  BasCountryCodeList: 'codeTypeId ouId',
  'CategoryFeatureItemManagement/GetAllItem': 'categoryFeatureId filterDuplicates',
  CurrencyExrate: 'date ouId',
  'DeptManagement/GetTree': 'ouId',
  'GuiderV2Login/GetOpAreas': 'shopId',
  'GuiderV2Login/GetParaByCode': 'ouId',
  'HubInvPhysicalManagement/CloudStockDate': 'clundtacticids',
  'HubInvPhysicalManagement/CloudStockDtlDate': 'clundtacticids',
  'HubInvPhysicalManagement/ValidationMonthBalanc': 'ouId',
  'InvAppManagement/QueryProduct': 'shopId',
  'InvCloudTacticManagement/GetCloudShopDropDown': 'id',
  'InvMoveInoutManagement/Print': 'ouId',

  // One member centre holds all members, and a wallet's payment is known by its number.
  ActivityRechargeManagement: 'channelId channelTypeId memberCenterId memberId opAreaId ouId',
  CrmGiftCardSalesOrderManagement: 'collecOuId collecShopId memberCenterId openCollec personnelId qty saleType',
  CrmMemberRechargeRecordManagement: 'memberCenterId ouIds',
  CrmHomeStatManagement: 'memberCenterId',
  DenominationManagement: 'memberCenterId memberId platform',
  MemberManagement: 'isNormal memberCenterId',
  GuiderV2MemberService: 'ouCenterId ouId',
  Alipay: 'billType counterDeviceCode device_info isOverTime ouCode refund_reason remark shopCode terminalCode',
  CheckoutPage: 'merBillNo merRefundTime shopCode',
  Wechat: 'billType counterDeviceCode device_info isOverTime ouCode refund_reason remark shopCode terminalCode',

  // These answers are always complete, with the best rows first.
  InventoryOccupyReportManagement: 'invInventoryType isRetailPrice isTransportation',
  'AuvOrder/GetOrderList': 'isGetDetail',
  'GuiderV2MemberService/GetAllCounponUseByMemberId': 'shopId',
  'GuiderV2MemberService/GetMemberListBySerEmployee': 'isGetAboutToExpireIntegral isGetFriend',
  QueryByBill: 'isBillCount',
  'ProductTask/GetTaskTotal': 'finalAudit grade issuedAudit',
  'SalesPromotion/CheckActCounpon': 'dischargeIntegralAmount',
  'ScCommissionEnquiryManagement/GetCommissionTypeRank': 'isReturnRank rankType',
  'SdPosShiftHandover/GetSdPosShiftHandoverStock': 'isQtyZore',
  'ShopExpense/GetList': 'isDtlShow',
  'SkuManagement/GetProductDetail': 'isContainsProperty',
  StoreEndManagement: 'isTop',
  'BossExclusivePlateManagement/ProductSalesRanking': 'isTop',
  'BiStoreRetailReport/GetShopTargetSum': 'orderByType',
  'application/query': 'isDesc pageRequest',

  // The sandbox's promotions hold for everybody, and on any day.
  'AreaVipPriceProject/RedisAreaVipPrice': 'gradeIdGradeName memberDiscount saleDate vipRule',
  McJointGiftActManagement: 'activityDateTime memberInfo',
  'BasPackage/GetPageForPos': 'itemClassList saleDate',
  'Price/GetPosProductPage': 'itemClassList saleDate shopId',
  'Price/GetPosSkuPage': 'itemClassList saleDate shopId',
  'Price/GetSkcPosInvSalePriceList': 'opAreaId saleDate',
  'Price/GetProductInfoByBarcodeSinge': 'itemClassList opAreaId shopId',
  'SalesPromotion/GetActBalance': 'activiteyTypeId businessDate isReplace opAreaId sd0054ParaValue',
  'SalesPromotion/GetBestWholeAct': 'activiteyTypeId businessDate opAreaId sd0054ParaValue',
  'SalesPromotion/GetRedisAllActivite': 'activiteyTypeId businessDate memberModel opAreaId sd0054ParaValue',

  // The request names a record that contains these values itself.
  BiStoreRetailReport: 'areaId',
  'Erp/GetAccAmoutForErp': 'isBondaAccout ouCode ouId',
  'BuyOutOrder/Circulation': 'shopIds',
  CheckStock: 'outOuId stockOuId',
  'CrmIntegralExchangeRecordManagement/GetIntegralExchangeRecorde': 'shopName',
  'GuiderV2ResturnvisitTask/CreateResturnvisitCord': 'memberId taskId',
  'InvDefectreqManagement/QueryData': 'ouName',
  'InvPurchaseInManagement/QueryArrivalSKUQty': 'sBillNo',
  'InvPurchaseInManagement/QueryArrivalSKUQtyById': 'sBillNo',
  'InvPurchaseReturnOutManagement/QueryReturnOrderSKUQty': 'sBillNo',
  'InvPurchaseReturnOutManagement/QueryReturnOrderSKUQtyById': 'sBillNo',
  'McNotifyRecordAppservice/QueryExchProduct': 'activityTypeId applyProductModel',
  'MsgBillconfig/SetMoreMsgBillInfoStatus': 'billNoList status',
  'OmsDnOmniCheckManagement/UpdateReviewSingleCount': 'deliverer stockId waybillCode',
  'OmsDnOmniManagement/ChangeOrder': 'operationType stockId',
  'OmsDnOmniManagement/Deliver': 'billCode stockId',
  'OmsDnOmniManagement/GetCourierNumber': 'stockId taoBaoDecryptLogDto',
  'OmsSoManagement/RefAndAcc': 'employeeId remark stockId',
  'ProductStorageLocationManagement/Create': 'stockId',
  'ProductTask/GetProjectInfoById': 'personnelName',
  'ReceiveAndInspectManagement/CheckReceiptInspection': 'barCode qty',
  SaleDn2: 'sBillNo saleOuId',
  SaleRto2: 'sBillNo saleOuId',
  'ScActivitySquare/GetSquareActivityById': 'tacticTypeId',
  'InventoryOccupyReportManagement/ShopAlterationTotal': 'type',
  'SdPosOrder/GetAppQueryOnDutyInfo': 'ouId saleDate',

  // Guides, buyers and pickers only request their own data, and lists of bills name the user's organisation.
  CommissionManagement: 'employeeId ouId shopkeeperId',
  GuiderV2RankService: 'employeeId ouId shopkeeperId',
  GuiderV2ReservationService: 'employeeId ouId serviceId shopId',
  'GuiderV2Words/GetEmployeeMoments': 'employeeCode',
  employee: 'employeeIds ouIds tapType',
  'shop/memberData': 'tapType',
  'shop/memberChance': 'tapType',
  'shop/infiltration': 'tapType',
  'InvMoveInoutManagement/QueryMoveInoutData': 'ouId',
  'InvMovereqManagement/QueryData': 'ouId',
  QueryDataPage: 'ouId',
  QueryOtherInDataPage: 'ouId',
  MessageManagement: 'employeeId ouId user1 withIsReadedCount',
  NoValidationApplicationServiceManagement: 'employeeId from grpcSession isText lastTime msgType ouId to type',
  'ProductTask/CreateSkc': 'buyerId',
  'SaleSoChange/GetSourceDtlList': 'isUpdateAddDtl',
  'SaleDn2/GetDnAppList': 'businessStatus pickId reviewId',
  'SaleDn2/Occupy': 'pickId picker reviewId reviewer',
  'SaleRto2/GetRtoAppList': 'businessStatus pickId',
  ScCommissionEnquiryManagement: 'employeeId shopId',

  // Details of how a till, a phone or a page works.
  AppStoreRealTimeDailyService: 'checkedTime',
  'AppStoreRealTimeDailyService/GetSingerStoreRealTimeDaily': 'type',
  'AppStoreRealTimeDailyService/GetTotaleAmount': 'type',
  BiProductReport: 'dimensionId',
  'BiStoreProfitReport/GetBiStoreReportDataAll': 'isAreaParent',
  'BiStoreTimeSlotReport/GetBiStoreTimeOuTotal': 'isMonth',
  'BiStoreTimeSlotReport/GetBiStoreTimeSlotReport': 'basTimeConfigDtlId',
  'BiStoreTimeSlotReport/GetBiStoreTimeSlotReportTotal': 'basTimeConfigDtlId dimensionId',
  'GuiderV2BatchSend/BatchSendCommon': 'fanCondition isMember memberCondition',
  ImageUpload: 'uploadDirectory',
  'InvBatchExpirationManagement/QueryBatchDto': 'barCode invInventoryType productId type',
  // The request contains the whole line for which the batch is made.
  'InvBatchExpirationManagement/Create':
    'skuCode productName validDays modifyItem batchNoMap lineQty nowQty billType isAdd billId validityMgt',
  'InvMoveInoutManagement/ConfirmWithdrawalWarehouse': 'locationDtlList',
  'InvMoveInoutManagement/UniqueDtl': 'type',
  'AuvOrder/TriggerCreateOrder': 'orderSource isEnablePassword',
  CrmCouponSend: 'isOccupy memberCenterOuId memberId ouId coupons',
  CrmCouponUsage: 'sourceTag',
  CrmGiftCardManagement: 'collecOuId collecShopId filter ouId status type',
  CrmIntegralExchangeManagement:
    'channelType classCode createBy isCheck memberCenterOuId memberId personalId plantformId',
  CrmIntegralExchangeRecordManagement: 'memberCenterOuId queryType',
  CrmIntegralExchtacticManagement: 'channelId channelTypeId memberId opAreaId ouId sourceTypeId',
  MemberGradeManagement: 'memberCenterId',
  MemberRechargeManagement:
    'allinpayTerminalNumber billTypeId channelTypeId rechargeDiscount rechargeSource rechargeTypeid terminalNo',
  CrmActivityVerification: 'shopIdOuId',
  FileTransfer: 'isPrivateBucket uploadDirectory',
  MsgBillconfig: 'billTypeId isSetCach isTotal ouId',
  'OuManagement/GetOusByTypePage': 'ouType filterStatus',
  SdQrFood: 'foodConfigId productRang',
  'SdPosOrder/BatchUpdateQrFoodStatus': 'assigneeTerm counterId shopId',
  'SdPosOrder/UpdateQrFoodStatus': 'assigneeTerm billCodeOrCode billDateStartTime billDateEndTime counterId shopId',
  'SdPosOrder/QueryQrFoodOrderCountNew': 'billTypeIds isNewOrder',
  'SdPosOrder/QueryQrFoodOrderList': 'saleTypeId',
  OmsSoManagement: 'isSensitive',
  'OmsSoOmniDispatchManagement/UpdateDipatchForSendByTransCode': 'isOrderDis userTerminalType',
  RptScPerformanceEmpManagement: 'amontType',
  RptScPerformanceManagement: 'amontType',
  CreateByScan: 'billStatus isEffective isScanCode',
  'ScmpoManager/Create': 'scmPoContracts',
  'SdSoldout/Create': 'soldoutTime',
  'SkuManagement/ScanCode': 'propertyIds qty saleModeIds',
  'StSignedFeedback/Audit': 'auitStatus',
  'acceptance/queryRenovationAcceptance': 'applyTime',
  'SdPosOrder/AppQueryOnDutyDtls': 'isShowdetails',
  'SdPosDownPayment/GetPosOrderDtl': 'classCode',
  'SdPosDownPayment/GetPosOrderDtlSaleSum': 'classCode',
  'SdPosShiftHandover/GetPosSaleData': 'classCode',
  User: 'type',
  'find/userContacts': 'pageNum pageSize',
  'grid/header': 'module_id',
  'groupPage/service': 'tapType',
  'managerPage/service': 'tapType',
  'salesmanPageNew/service': 'tapType',
  'salesmanPageNew/finance': 'tapType',
  'managerPage/updateProportion': 'roleType',
  'kind/query': 'isShowDict',
  'query/all': 'page size',
  'page/query': 'page size status',
  // The answer is always for this year.
  'membercontribution/membercontributionNew': 'sDate eDate saleType',

  // A log that nobody reads.
  'CrmBillSyncLog/Create': 'isSuccess requestData requestUrl responseData',
  'SdPosOrder/AddLogInfo': 'log',
  'McNotifyRecordAppservice/Notify': 'cashierId classId counterId',
  'Template/SendMiniSubscribeMsg': 'appId',
}
const names = (of: string[]) => new Set(of.flatMap((key) => (meaningless[key] ?? '').toLowerCase().split(' ')))
const everywhere = names(['all', 'documents', 'whoever', 'sums'])
const whoever = names(['whoever'])

/** -1 and 0 mean all, and the year 1 is no date. */
const isFilled = (value: unknown): boolean =>
  Array.isArray(value)
    ? value.some(isFilled)
    : !!value && (typeof value === 'object' || !['0', '-1', 'false', noDate].includes(String(value)))

/**
 * Names that a request has twice, in upper and lower case. A service reads only one of the two, and it isn't known
 * which. Only the fields that name the user may be both in the address and in the body.
 */
function twiceIn(fields: Fields) {
  const names = Object.keys(fields)
  const isSame = (one: string, other: string) => one !== other && one.toLowerCase() === other.toLowerCase()
  // Reading `input` finds only one of the two names, but its property descriptors include both.
  const valueOf = (name: string) => Object.getOwnPropertyDescriptor(fields, name)?.value as unknown
  const filled = names.filter((name) => isFilled(valueOf(name)) && !whoever.has(name.toLowerCase()))
  return [...new Set(filled.filter((name) => names.some((other) => isSame(name, other))))].map(
    (name) => `${name.toLowerCase()} twice`,
  )
}

/** Names beside ids are only shown; an organisation is already known by the shop, counter or bill beside it. */
function isSaid(name: string, filled: string[]) {
  const hasAny = (...others: string[]) => others.some((other) => filled.includes(other))
  const stem = name.replace(/names?$/, '')
  if (/names?$/.test(name))
    return hasAny(...['', 'id', 'ids', 'idlist', 'idarray', 'code', 'list'].map((end) => stem + end), name.slice(0, -6))
  return (
    /^ou(id|ids|idlist|code)$/.test(name) &&
    hasAny('id', 'ids', 'shopid', 'shopids', 'shopcode', 'stockid', 'stockids', 'counterid', 'billcode', 'orderid')
  )
}

interface Asked {
  filled: Set<string>
  read: Set<string>
}
/** Whether an answer is empty. If it is, some filters may not have been needed. */
function isEmpty(answer: unknown): boolean {
  if (answer instanceof Plain) return isEmpty(answer.body)
  if (!answer || typeof answer !== 'object') return answer === null || answer === false
  if (Array.isArray(answer)) return !answer.length
  const { items, data, pagedResultDtoList, isSuccess } = answer as Fields
  if (isSuccess === false) return true
  const rows = [items, data, pagedResultDtoList].find((part) => part !== undefined)
  return rows !== undefined && isEmpty(rows)
}

/** The fields of each call, since each call reads other fields. */
const fieldsByCall = (world: Pick<Request['world'], 'keep'>) =>
  world.keep('askedFields', () => new Map<string, Asked>())

/** A service and its method, without the number of a record. */
export const callOf = (path: string) =>
  path
    .replace(/\/\d+$/, '')
    .split('/')
    .slice(-2)
    .join('/')

/** What is known of a call's fields. */
function fieldsOf(world: Pick<Request['world'], 'keep'>, call: string) {
  const callFields = fieldsByCall(world).get(call) ?? { filled: new Set(), read: new Set() }
  fieldsByCall(world).set(call, callFields)
  return callFields
}

/** Reports a call that is made in another way than `verbs.ts` says. */
export function noteVerb(world: Pick<Request['world'], 'keep'>, call: string, verb: string) {
  fieldsOf(world, call).filled.add(`made by ${verb}`)
  console.warn(`sandbox: ${call} is made by ${verb}, which verbs.ts doesn't say`)
}

/** The filled fields that each call has never read. */
export const unreadFields = (world: Pick<Request['world'], 'keep'>) =>
  [...fieldsByCall(world)].flatMap(([call, { filled, read }]) => {
    const unread = [...filled].filter((name) => !read.has(name))
    return unread.length ? [`${call}: ${unread.join(', ')}`] : []
  })

/**
 * A request that notes which of its fields are read. `check` then reports the filled fields that were not: a service that
 * ignores a filter gives a wrong answer that looks right.
 */
export function noted(request: Request, path: string) {
  const { input, body, world } = request
  const call = callOf(path)
  const callFields = fieldsOf(world, call)
  const watched = <T extends object>(fields: T) =>
    new Proxy(fields, {
      get(record, name) {
        if (typeof name === 'string') callFields.read.add(name.toLowerCase())
        return Reflect.get(record, name)
      },
      has(record, name) {
        if (typeof name === 'string') callFields.read.add(name.toLowerCase())
        return Reflect.has(record, name)
      },
    })
  const isRecord = !!body && typeof body === 'object' && !Array.isArray(body)
  return {
    request: { ...request, input: watched(input), body: isRecord ? watched(body) : body },
    check(answer: unknown) {
      const note = (fields: string[]) => {
        for (const field of fields) callFields.filled.add(field)
        if (fields.length) console.warn(`sandbox: ${call} never reads ${fields.join(', ')}`)
      }
      note(twiceIn(input).filter((field) => !callFields.filled.has(field)))
      if (isEmpty(answer)) return
      const filled = Object.entries(input as Fields).flatMap(([name, value]) =>
        isFilled(value) ? name.toLowerCase() : [],
      )
      const meaninglessHere = names([call, ...call.split('/')])
      note(
        filled.filter(
          (name) =>
            ![callFields.read, callFields.filled, everywhere, meaninglessHere].some((set) => set.has(name)) &&
            !isSaid(name, filled),
        ),
      )
    },
  }
}
