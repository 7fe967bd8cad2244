import { newRows, type Opening } from '../masterData/approvals'
import { applicationService, kindOf, type Application } from './applicationService'

/* What shops and customers apply for at the head office: to open and to close. */

const place = { adAreaLevel1: '浙江省', adAreaLevel2: '杭州市', adAreaLevel3: '西湖区' }

const shopApplication: Application = {
  moduleUrl: 'shopApplication',
  prefix: 'KD',
  attachments: 'shopReqAtts',
  header: {
    shopCode: '',
    shopName: '',
    opAreaId: 0,
    adAreaId: 0,
    shopWorkPropertyid: '',
    shopWorkModeId: '',
    customerId: 0,
    tradingAreaid: 0,
    shopAddress: '',
    shopGradeid: 0,
    employeeNum: 0,
    managerNum: 1,
    manager: '',
    phone: '',
    sellingAreaSize: 0,
    tradingAreaidTValue: '',
    shopWorkPropertyidTValue: '',
    shopWorkModeIdTValue: '',
    opAreaName: '',
    customerName: '',
    shopGradeidTValue: '',
    reqConsignee: {},
    shopReqPropertys: [],
  },
  required: {
    shopName: '店铺名称不能为空',
    customerId: '客户不能为空',
    opAreaId: '业务地区不能为空',
    adAreaId: '行政地区不能为空',
  },
  demo: [
    [
      0,
      1,
      {
        shopName: '西湖文化广场店',
        shopCode: 'XH01',
        customerId: 501,
        opAreaId: 11,
        adAreaId: 330106,
        reqConsignee: place,
        shopAddress: '中山北路 518 号',
        shopWorkPropertyid: 1,
        shopWorkPropertyidTValue: '加盟',
      },
    ],
    [
      1,
      3,
      {
        shopName: '滨江宝龙店',
        shopCode: 'BJ02',
        customerId: 513,
        opAreaId: 11,
        adAreaId: 330108,
        shopAddress: '滨盛路 3867 号',
      },
    ],
    [
      3,
      6,
      {
        shopName: '余杭万达店',
        shopCode: 'YH01',
        customerId: 502,
        opAreaId: 11,
        adAreaId: 330110,
        shopAddress: '南苑街道',
      },
    ],
    [
      4,
      20,
      {
        shopName: '城北银泰店',
        shopCode: 'CB01',
        customerId: 511,
        opAreaId: 11,
        adAreaId: 330102,
        shopAddress: '丰潭路 380 号',
      },
    ],
  ],
}

const openingFields = ['opAreaId', 'adAreaId', 'shopAddress', 'manager', 'phone', 'sellingAreaSize']
const shopApplicationKind = kindOf(shopApplication)
export const shopApplications = applicationService(shopApplication, shopApplicationKind)
export const shopOpening: Opening = {
  kind: shopApplicationKind,
  shopOf: ({ id, shopName, shopCode, customerId, ...bill }) => ({
    shopName: String(shopName),
    shopCode: String(shopCode || `KD${id}`),
    customerSupplierId: Number(customerId),
    shopWorkPropertyid: Number(bill.shopWorkPropertyid) || 1,
    shopPropertys: newRows(bill.shopReqPropertys),
    ...Object.fromEntries(openingFields.map((field) => [field, bill[field]])),
  }),
}

const customerApplication: Application = {
  moduleUrl: 'customerApplication',
  prefix: 'KH',
  attachments: 'custReqAtts',
  header: {
    customerCode: '',
    customerName: '',
    opAreaId: 0,
    adAreaId: 0,
    contactWorkPropertyid: '',
    isGeneration: true,
    amountComputationMode: 1,
    amountComputationModeTValue: '',
    customerClassid: '',
    customerClassName: '',
    currencyId: '',
    adAreaLevel1: '',
    adAreaLevel2: '',
    adAreaLevel3: '',
    completeAddress: '',
    manager: '',
    phone: '',
    currencyName: '',
    contactWorkPropertyidTValue: '',
    opAreaName: '',
    reqConsignee: {},
    custReqPropertys: [],
    custReqShops: [],
  },
  required: {
    customerName: '客户名称不能为空',
    customerClassid: '客户分类不能为空',
    opAreaId: '业务地区不能为空',
    adAreaId: '行政地区不能为空',
    currencyId: '结算币种不能为空',
  },
  demo: [
    [
      0,
      2,
      {
        customerName: '锦绣服饰',
        customerCode: 'JX01',
        opAreaId: 11,
        adAreaId: 330106,
        customerClassid: 2,
        customerClassName: '加盟商',
        currencyId: 1,
        currencyName: '人民币',
        contactWorkPropertyid: 1,
        contactWorkPropertyidTValue: '加盟',
        ...place,
        completeAddress: '文三路 90 号',
        manager: '赵倩',
        phone: '13700137001',
        amountComputationModeTValue: '结算价为准',
      },
    ],
    [1, 4, { customerName: '云裳百货', customerCode: 'YS01', opAreaId: 12, adAreaId: 310101 }],
    [4, 30, { customerName: '新城商贸', customerCode: 'XC01', opAreaId: 13, adAreaId: 320102 }],
  ],
}
export const customerApplicationKind = kindOf(customerApplication)
export const customerApplications = applicationService(customerApplication, customerApplicationKind)

const inDays = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString()
const closing: Application = {
  moduleUrl: 'cancellingApplyPage',
  prefix: 'BD',
  attachments: 'closeShopReqAtts',
  closedIdField: 'shopId',
  header: {
    shopId: 0,
    saleAmount: 0,
    totalBusinessDay: 0,
    monthRent: 0,
    closeShopReason: '',
    planCloseShopDate: '',
    brandTime: '',
    transferShopId: 0,
  },
  required: {
    shopId: '请选择店铺',
    planCloseShopDate: '撤店日期不能为空',
    brandTime: '品牌标识拆除截止日期不能为空',
    closeShopReason: '撤店原因不能为空',
  },
  demo: [
    [
      0,
      1,
      {
        shopId: 12,
        saleAmount: 86_420.5,
        monthRent: 18_000,
        closeShopReason: '商场停业改造',
        planCloseShopDate: inDays(90),
        brandTime: inDays(100),
      },
    ],
    [
      4,
      40,
      {
        shopId: 106,
        saleAmount: 1200,
        monthRent: 9000,
        closeShopReason: '租约到期',
        planCloseShopDate: inDays(30),
        brandTime: inDays(40),
      },
    ],
  ],
}
export const closingKind = kindOf(closing)
export const closings = applicationService(closing, closingKind)

const termination: Application = {
  moduleUrl: 'custCancellingApplyPage',
  prefix: 'JY',
  attachments: 'custTerminateReqAtts',
  closedIdField: 'customerId',
  isPrivate: true,
  header: { customerId: 0, cashDeposit: 0, specialPayment: 0, goodsPayment: 0, saleAmount: 0, terminateReason: '' },
  required: { customerId: '请选择客户', terminateReason: '解约原因不能为空' },
  demo: [
    [
      0,
      1,
      {
        customerId: 502,
        cashDeposit: 20_000,
        specialPayment: 0,
        goodsPayment: -3500.25,
        saleAmount: 412_300.8,
        terminateReason: '合同到期不再续签',
      },
    ],
    [
      1,
      2,
      {
        customerId: 523,
        cashDeposit: 50_000,
        specialPayment: 1200,
        goodsPayment: 0,
        saleAmount: 98_000,
        terminateReason: '转让给其他加盟商',
      },
    ],
  ],
}
export const terminationKind = kindOf(termination)
export const terminations = applicationService(termination, terminationKind)
