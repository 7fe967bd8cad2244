import { billsOf, findBill, newBill } from '../engine/bills'
import { statusNames, type Bill, type BillKind } from '../engine/kind'
import { among, fitting, from, like, newestFirst, pageOf, until } from '../engine/list'
import { ownBills } from '../engine/own'
import { take } from '../engine/review'
import { save } from '../engine/save'
import { areaName } from '../book/asked'
import { branches } from '../book/shops'
import { customers } from '../world/customers'
import { anyCase, refuse, Refusal, service, type Fields, type Method, type Request } from '../service'
import type { World } from '../world'
import { passWaiting, type Opening } from '../masterData/openings'
import { isHis, isHisCustomer } from './asked'

/** What shops and customers apply for at head office: to open and to close. */

interface Application {
  /** Names the rights and the review. */
  moduleUrl: string
  prefix: string
  header: Fields
  /** Fields that must be filled, and what is said without them. */
  required: Record<string, string>
  attachments: string
  /** Tells a customer's balances, which are for him and the office. */
  isPrivate?: boolean
  /** What comes to an end, and so only once. */
  ends?: 'shopId' | 'customerId'
  demo: [status: number, daysAgo: number, fields: Fields][]
}

const kindOf = ({ moduleUrl, prefix, header, required, attachments, isPrivate, ends, demo }: Application): BillKind => {
  const kind: BillKind = {
    file: moduleUrl,
    prefix,
    pageKey: moduleUrl,
    status: 'status',
    // A shop that is to be opened belongs to nobody yet: whoever asks for it sees it.
    whose: ({ shopId, customerId, createrId }) =>
      isPrivate ? { customerId } : { shopId, customerId, ...(!shopId && { writerId: createrId }) },
    header: { ouId: 0, [attachments]: [], ...header },
    lists: { create: '', update: '', remove: '' },
    lines: { qty: 'qty', batch: 'batchNo', codes: 'codes', fields: {} },
    mayBeEmpty: () => true,
    check(bill, world) {
      for (const [field, fault] of Object.entries(required))
        if (!bill[field] || String(bill[field]).startsWith('3000')) refuse(fault)
      const open = billsOf(world, kind).find(
        (other) => other.id !== bill.id && other.status < 4 && ends && Number(other[ends]) === Number(bill[ends]),
      )
      if (open) refuse(`已有未完成的申请${open.billCode}，不能重复申请`)
      if (bill[attachments].length > 8) refuse('附件上传不超过6个！')
      bill[attachments] = bill[attachments].map((file: Fields, index: number) => ({
        ...file,
        id: Number(file.id) || bill.id * 100 + index,
      }))
    },
    demo: (world) =>
      demo.map(([status, daysAgo, fields]) => {
        const bill = newBill(
          world,
          kind,
          world.accounts.find(({ userCode }) => userCode === 'manager')!,
          new Date(Date.now() - daysAgo * 86_400_000),
        )
        return Object.assign(bill, {
          ...fields,
          status,
          ouId: 3,
          sentTime: status === 1 ? new Date(Date.now() + 3_600_000).toISOString() : '',
        })
      }),
  }
  return kind
}

const shopOf = (world: World, id: unknown) => branches(world).find((shop) => shop.id === Number(id))
const customerOf = (world: World, id: unknown) => customers(world).find((one) => one.id === Number(id))

function row(world: World, { lines: _lines, moved: _moved, reviewLog: _log, ...bill }: Bill) {
  const shop = shopOf(world, bill.shopId)
  const customer = customerOf(world, bill.customerId)
  return {
    ...bill,
    statusTValue: statusNames[bill.status],
    billStatusName: statusNames[bill.status],
    ouName: world.group.ouName,
    ouCode: world.group.ouCode,
    opAreaName: areaName(Number(bill.opAreaId ?? shop?.areaId)) || bill.opAreaName,
    ...(shop && { shopName: shop.shopName, shopCode: shop.shopCode }),
    ...(customer && { customerName: customer.contactName, customerCode: customer.contactCode }),
  }
}

function applicationService(application: Application, kind = kindOf(application)) {
  const mine = (request: Request) => {
    passWaiting(request.world, kind)
    return ownBills(request, kind)
  }
  const find = (request: Request, id: unknown) =>
    mine(request).find((bill) => bill.id === Number(id)) ?? refuse('单据不存在或已被删除')
  const write: Method = (request) => {
    const sent = JSON.parse(JSON.stringify(request.body)) as Fields
    const known = Number(sent.id) ? find(request, sent.id) : undefined
    // Nor does one of his own become another's.
    const names = (field: string) =>
      field in application.header && (!known || (field in sent && Number(sent[field]) !== Number(known[field])))
    if (application.isPrivate && names('customerId') && !isHisCustomer(request, sent.customerId))
      refuse('您不能为其他客户申请')
    if (names('shopId') && !isHis(request, { ...sent, customerId: shopOf(request.world, sent.shopId)?.customerId }))
      refuse('您不能为其他店铺申请')
    // Records in it stay plain: they are copied with the bill.
    const { id } = save({ ...request, input: { ...sent, id: Number(sent.id) || 0 } }, kind)
    return row(request.world, findBill(request.world, kind, id))
  }
  return service(['APP-StoreTerminal'], {
    GetAll(request) {
      const { input } = request
      const statuses = [input.status ?? []]
        .flat()
        .map(Number)
        .filter((status) => status >= 0)
      const found = fitting(
        mine(request)
          .filter(({ status }) => !statuses.length || statuses.includes(status))
          .map((bill) => row(request.world, bill)),
        input,
        {
          billCode: like('billCode'),
          ouIds: among('ouId'),
          opAreaIds: among('opAreaId'),
          shopIds: among('shopId'),
          customerIds: among('customerId'),
          shopCode: like('shopCode'),
          shopName: like('shopName'),
          customerCode: like('customerCode'),
          customerName: like('customerName'),
          startTime: from('createdTime'),
          endTime: until('createdTime'),
        },
      )
      return pageOf(newestFirst(found as (Fields & { createdTime: string })[]), input, (bill) => bill)
    },
    Get: (request) => row(request.world, find(request, request.input.id)),
    Create: write,
    Update: write,
    Send(request) {
      try {
        const bill = find(request, request.input.id)
        take('send', bill, kind, { ...request, input: anyCase({}) })
        bill.sentTime = new Date().toISOString()
        return { succeeded: true, message: '' }
      } catch (error) {
        if (error instanceof Refusal) return { succeeded: false, message: error.message }
        throw error
      }
    },
  })
}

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
  ends: 'shopId',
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
  ends: 'customerId',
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
