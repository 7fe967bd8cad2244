import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { call } from '@/api'
import type { ScanRow, ScanVerdict } from '@/bills/questions'
import { events, shownToast } from '@/platform'
import { updateToday } from '@/store'
import { officeUser, openPage, refused, storeUser, type Replies } from '#test/openPage'
import { storage } from '#test/storage'
import { untoldRows } from '#test/headerFacts'
import { consigneeRequest, takeCounterpart } from './counterparts'
import { headerRows } from './headerRows'
import { kinds, type OtherKind } from './kinds'
import { circulationList, otherList } from './lists'
import { withQty } from './otherBill'

const CurrentShop = { id: 11, name: '人民路店', code: 'S11', stockId: 21, stockName: '人民路店仓' }
const goods = {
  skuId: 100,
  skuCode: 'T1-M',
  barcode: '6900001',
  productId: 9,
  productCode: 'T1',
  productName: '纯棉上衣',
  retailPrice: 99.99,
  discount: 0.9,
}

/** A saved bill of this kind, with one line of six pieces. */
function repliesOf({ service, calls, place, side, isReceipt }: OtherKind, header: object = {}): Replies {
  const line = { ...goods, id: 1, [isReceipt ? `${side}Qty` : 'qty']: 6, payPrice: 89.99, payamount: 539.94 }
  return {
    'ModuleManagement/GetButtonPermission': {
      Create: true,
      Update: true,
      Send: true,
      Audit: true,
      Delete: true,
      Price: true,
    },
    'BasParaConfig/GetParasByCodes': ['Sys0004', 'Sys0006'].map((paraCode) => ({ paraCode, paraValue: '2' })),
    'SysSystemManagement/GetAllList': [],
    'DataDictionary/GetDictDataItemsByKeys': {
      INV_OtherOutType: [{ itemValue: 0, itemName: '其它出库' }],
      INV_OtherInType: [{ itemValue: 0, itemName: '其它入库' }],
    },
    'PublicManagement/CheckBillDetailZeroQty': {},
    'AuditLog/GetAuditFlowLog': [{ createdTime: '2026-12-23T01:00:00Z', userName: '李敏', checkResult: '送审' }],
    [`${service}/${calls.header}`]: {
      id: 57,
      billCode: 'QC57',
      status: 0,
      createrId: officeUser.userId,
      hasDtl: true,
      [place.ou]: 3,
      [place.ouName]: '示范零售',
      [place.stock]: 20,
      [place.stockName]: '中心仓',
      ...header,
    },
    [`${service}/${calls.lines}`]: {
      pagedResultDtoList: { items: [line], totalCount: 1 },
      totalDto: { qty: 6, payamount: 539.94 },
    },
    [`${service}/CheckStock`]: [],
    [`${service}/Create`]: { id: 57 },
    [`${service}/Update`]: { id: 57 },
    [`${service}/${calls.send}`]: [{ status: 1 }],
    [`${service}/${calls.audit}`]: [{ status: 4 }],
  }
}

let page: Awaited<ReturnType<typeof openPage>>
const open = async (kind: OtherKind, { id = 57, header = {}, replies = {}, user = officeUser, left = {} } = {}) =>
  (page = await openPage(`pages/inv/${kind.pageKey}/${kind.pageKey}Detail?id=${id}`, {
    user,
    storage: { CurrentShop, ...left },
    replies: { ...repliesOf(kind, header), ...replies },
  }))
afterEach(() => page?.close())

test('prices and amounts are rounded as the chain says', () => {
  const rules = { Sys0004: '2', Sys0006: '1', Sys0009: '6' }
  expect(withQty(kinds.otherOuthousingReceipts, { id: 0, ...goods }, 7, rules)).toMatchObject({
    outQty: 7,
    payPrice: 89.99,
    payamount: 629.9,
  })
  expect(withQty(kinds.otherOutOfStockApply, { id: 0, ...goods }, 1, {})).toMatchObject({
    qty: 1,
    payPrice: 89.991,
    payamount: 89.991,
    retailAmount: 89.991,
  })
})

test.each(Object.values(kinds))(
  '$pageKey: scanning in a store creates the bill, and then adds the scanned goods',
  async (kind) => {
    const { service, lists, place, side, isReceipt } = kind
    const qty = isReceipt ? `${side}Qty` : 'qty'
    await open(kind, { id: 0, header: { hasDtl: false }, user: storeUser })
    await page.tap('扫描')
    expect(page.sent(`${service}/Create`)).toMatchObject([
      { id: 0, status: 0, [place.ou]: 3, [place.stock]: 21, remark: 'APP生成', [lists.add]: [], [lists.del]: [] },
    ])
    const code = { ...goods, qty: 2, productUniqueCode: ['U1'], fiscalClassId: 7 }
    events.emit('fastSave', [code as unknown as ScanRow], `${kind.pageKey}Detail`)
    await vi.waitFor(() => expect(page.sent(`${service}/Update`)).toHaveLength(1))
    const [body] = page.sent(`${service}/Update`)
    expect(body[lists.add]).toMatchObject([
      { id: 0, skuId: 100, batchNo: '', [qty]: 2, discount: 1, payPrice: 99.99, payamount: 199.98 },
    ])
    // The class of a requested line is the office's.
    expect(body[lists.add]).toMatchObject([{ fiscalClassId: isReceipt ? 0 : 7 }])
    if (lists.addCodes)
      expect(body[lists.addCodes]).toMatchObject([
        { skuId: 100, productUniqueCode: 'U1', [side === 'out' ? 'moveInoutId' : 'otherInId']: 57 },
      ])
  },
)

test.each([
  [0.9, 89.99],
  ['0' as never, 99.99],
])('a piece that was read by RFID with a discount of %s is written off at %s', async (discount, payPrice) => {
  await open(kinds.otherOuthousingReceipts, { replies: { 'PublicManagement/billDateQuery': [] } })
  const tag = { ...goods, discount, batchNo: '', qty: 1, productUniqueCode: ['U1'] }
  events.emit('rfidSave', [tag], 'otherOuthousingReceiptsDetail')
  await vi.waitFor(() =>
    expect(page.sent('InvOtherOutManagement/Update')).toMatchObject([{ dtlCreateDtoList: [{ payPrice }] }]),
  )
})

test('a new bill that was left open for days gets the date on which it is filled in', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-05-01T18:00') })
  await open(kinds.otherOuthousingReceipts, { id: 0, header: { hasDtl: false }, user: storeUser })
  vi.setSystemTime(new Date('2026-05-12T09:00'))
  updateToday()
  await page.tap('扫描')
  const [{ billDate }] = page.sent('InvOtherOutManagement/Create')
  vi.useRealTimers()
  updateToday()
  expect(new Date(billDate as string).getDate()).toBe(12)
})

test('自动调整差异 reduces a short line with its amount and codes, and changes nothing else', async () => {
  const kind = kinds.otherOuthousingReceipts
  const line = {
    ...goods,
    id: 1,
    uniqueMgt: true,
    outQty: 6,
    qty: 6,
    invQty: 4,
    otheOutUniques: [1, 2, 3, 4, 5, 6].map((id) => ({ id, productUniqueCode: `U${id}` })),
  }
  await open(kind, { replies: { 'InvOtherOutManagement/CheckStock': [line] } })
  await page.tap('送审')
  // These goods may have been thrown away, so nobody is told to put them back on the shelf.
  page.find('调整后，请再送审。')
  await page.tap('自动调整差异')
  await vi.waitFor(() => expect(page.sent('InvOtherOutManagement/Update')).toHaveLength(1))
  expect(page.sent('InvOtherOutManagement/Update')).toMatchObject([
    {
      dtlUpdateDtoList: [{ id: 1, outQty: 4, payPrice: 89.99, payamount: 359.96 }],
      uniqueDeleteDtoList: [{ id: 5 }, { id: 6 }],
    },
  ])
  expect(page.sent('InvOtherOutManagement/Send')).toEqual([])
})

test('a receipt takes no more than its application has open, and none of other goods', async () => {
  window.nativeShell = { model: 'DT50' }
  onTestFinished(() => void (window.nativeShell = undefined))
  await open(kinds.otherWarehousingReceipts, {
    header: { sBillNo: 'QRS1', sBillTypeid: 16 },
    replies: { 'PublicManagement/SbillDateQuery': [{ skuId: 100, qty: 2 }] },
  })
  const ask = (skuId: number, newQty: number) =>
    new Promise<ScanVerdict | undefined>((answer) =>
      events.emit('scanValidate', { skuId, skuCode: 'T1-M', newQty }, answer),
    )
  expect(await ask(100, 2)).toEqual({ recordableQty: 0 })
  expect(await ask(100, 3)).toMatchObject({ failedMsg: 'SKU: T1-M 数量不能大于可入库数量' })
  expect(await ask(101, 1)).toMatchObject({ failedMsg: '来源单不存在SKU: T1-M' })
  page.replies['PublicManagement/SbillDateQuery'] = [{ skuId: 100, qty: 0 }]
  await page.tap('扫描')
  expect(page.text()).toContain('来源单没有更多可添加数量了！')
  // RFID tags would exceed the source bill, too.
  document.querySelector<HTMLElement>('.app-bar .btn')!.click()
  await page.tap('RFID 扫描')
  expect(page.stack.pages).toHaveLength(1)
})

test('a reviewer sees the earlier steps, and circulating a used-up application shows why it fails', async () => {
  await open(kinds.otherOuthousingReceipts, { header: { status: 1 } })
  await page.tap('审核')
  expect(page.text()).toContain('李敏 送审')
  page.close()
  page = await openPage('pages/inv/otherOuthousingReceipts/otherOuthousingReceiptsCreat', {
    replies: {
      ...repliesOf(kinds.otherOutOfStockApply),
      'InvOtherOutReqManagement/Circulation': refused('单据QCS1已流转，没有剩余数量'),
      'InvOtherOutReqManagement/QueryDataPage': {
        pagedResultDtoList: {
          items: [{ id: 9, billCode: 'QCS1', outOuId: 3, outStockName: '中心仓', status: 4, qty: 5 }],
          totalCount: 1,
        },
      },
    },
  })
  await vi.waitFor(() => expect(page.text()).toContain('QCS1'))
  expect(page.sent('InvOtherOutReqManagement/QueryDataPage')).toMatchObject([
    { IsSource: true, Status: '', BusinessStatus: [] },
  ])
  await page.tap('QCS1', '流转')
  expect(page.text()).toContain('单据QCS1已流转，没有剩余数量')
  expect(page.sent('InvOtherOutReqManagement/Circulation')).toMatchObject([{ id: 9, ouId: 3 }])
})

test.each([
  ['otherOutOfStockApply', { outStatus: 1 }, '未出库'],
  ['otherApplication', { inStatus: 2 }, '部分入库'],
  ['otherOuthousingReceipts', { outStatus: 3 }, ''],
] as const)(
  '%s in effect says whether its goods have moved, unless it moves them itself',
  async (name, fields, seal) => {
    await open(kinds[name], { header: { status: 4, ...fields } })
    expect([...document.querySelectorAll('.inv-seal')].map((each) => each.textContent.trim())).toEqual(
      ['已生效', seal].filter(Boolean),
    )
  },
)

test("更多信息 can't be confirmed without a change, or while a required field is missing", async () => {
  const empty = { pagedResultDtoList: { items: [], totalCount: 0 }, totalDto: { qty: 0 } }
  await open(kinds.otherOuthousingReceipts, { replies: { 'InvOtherOutManagement/Paging': empty } })
  await page.tap('更多', '更多信息', '确定')
  expect(page.text()).toContain('没有任何修改项')
  await page.tap('往来类型', '供应商', '确定')
  expect(page.text()).toContain('开单日期,往来对象必填')
})

test('choosing the same organisation again keeps the warehouse of the bill', async () => {
  const [kind] = Object.values(kinds)
  const own = { items: [3, 31].map((id) => ({ id, ouName: `组织${id}` })), totalCount: 2 }
  await open(kind, { header: { hasDtl: false }, replies: { 'OuManagement/GetOusByTypePage': own } })
  const choose = (name: string) => page.tap('组织', name)
  await choose('组织3')
  page.find('中心仓')
  await choose('组织31')
  expect(page.text()).not.toContain('中心仓')
})

test('after a reload the total of a bill still includes the typed quantities', async () => {
  const replies = { 'ModuleManagement/GetButtonPermission': { Update: true, Money: true } }
  await open(kinds.otherOuthousingReceipts, { replies })
  await page.tap('增加')
  expect(page.text()).toContain('629.93')
  window.dispatchEvent(new Event('pagehide'))
  const names = ['windowName', `typed:bill ${page.stack.top!.address}`]
  const left = Object.fromEntries(names.map((name) => [name, storage.get(name)]))
  page.close()
  await open(kinds.otherOuthousingReceipts, { replies, left })
  expect(page.text()).toContain('629.93')
})

test.each([
  ['its own address', 0, [{ contactPerson: '王强', completeAddress: '外贸路 12 号' }], '王强'],
  ['what was typed before, when it has none', 0, [], undefined],
  ['nothing of the counterpart before', 9, [], ''],
])(
  'choosing a new counterpart fills the address with %s',
  async (_case, sourceObjectId, contactAddresses_ChildTable, receiverName) => {
    const get = vi.spyOn(call, 'get').mockResolvedValue({ contactAddresses_ChildTable })
    const header = { sourceObjectTypeid: 2, sourceObjectId, receiverName: '李敏' }
    const taken = await takeCounterpart({ id: 7, contactName: '华美制衣' }, header as never, true)
    get.mockRestore()
    expect(taken).toMatchObject({ sourceObjectId: 7 })
    expect((taken as { receiverName?: string }).receiverName).toBe(receiverName)
  },
)

test("addresses that can't be loaded are reported, and not treated as if there were none", async () => {
  const get = vi.spyOn(call, 'get').mockRejectedValue(new Error('没有网络'))
  await consigneeRequest({ sourceObjectTypeid: 2, sourceObjectId: 7 } as never)
  expect(shownToast.now?.text).toBe('没有网络')
  get.mockRestore()
})

test("the list of outgoing applications isn't filtered by shop type, but the list of receipts is", () => {
  const scope = { ouId: 3, fields: { Property: 2 } } as never
  const propertyOf = (kind: OtherKind) => otherList(kind).query(scope).Property
  expect([propertyOf(kinds.otherOutOfStockApply), propertyOf(kinds.otherOuthousingReceipts)]).toEqual([undefined, 2])
  // The list for choosing applications to make a receipt from is limited by the shop's type.
  expect(circulationList(kinds.otherOutOfStockApply).query(scope).Property).toBe(2)
})

test.each(Object.values(kinds))(
  "a reviewer is told of a colleague's change to any header field of a $pageKey",
  (kind) => {
    expect(untoldRows({}, headerRows(kind) as never)).toEqual([])
  },
)

test('a bill can be edited and sent even if its header names neither its maker nor its lines', async () => {
  const kind = kinds.otherWarehousingReceipts
  await open(kind, { header: { createrId: undefined, hasDtl: undefined } })
  page.find('扫描')
  await page.tap('送审')
  await vi.waitFor(() => expect(page.sent(`${kind.service}/${kind.calls.send}`)).toHaveLength(1))
})

test.each([
  ['beside the lines', { qty: 8, payamount: 1234.5 }],
  ['under a name of their own', { totalDto: { qty: 8, payamount: 1234.5 } }],
])('the totals of a bill are read when they come %s', async (_case, sums) => {
  const kind = kinds.otherOuthousingReceipts
  const { pagedResultDtoList } = repliesOf(kind)[`${kind.service}/${kind.calls.lines}`] as Record<string, object>
  await open(kind, {
    replies: {
      'ModuleManagement/GetButtonPermission': { Update: true, Money: true },
      [`${kind.service}/${kind.calls.lines}`]: { pagedResultDtoList, ...sums },
    },
  })
  expect(page.text()).toContain('1,234.50')
})
