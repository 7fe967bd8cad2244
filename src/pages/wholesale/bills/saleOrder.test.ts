import { refreshSet } from '@/changes'
import { afterEach, expect, test, vi } from 'vitest'
import type { ScanRow } from '@/bills/questions'
import { dateText } from '@/common'
import { events } from '@/platform'
import { noConnection, openPage, refused, type Replies } from '#test/openPage'
import { coat, customer, header, linesOf, parameters, replies, saved, shirt } from '#test/saleBill'
import { storage } from '#test/storage'
// Loaded up front, or loading it would count against the first test's timeout.
import './SaleBill.vue'

const noLines = { pagedResultDtoList: { items: [], totalCount: 0 }, totalDto: {} }

let page: Awaited<ReturnType<typeof openPage>>
const address = 'pages/WholesaleApp/salesOrderDocuments/salesOrderDocumentsModify'
const open = async (id: number, more: Replies = {}, kept: Record<string, unknown> = {}) =>
  (page = await openPage(`${address}?id=${id}`, { replies: { ...replies, ...more }, storage: kept }))
const scan = (qty: number) => events.emit('fastSave', [{ ...coat, qty } as ScanRow], '')
afterEach(() => page?.close())

test("a new order takes its customer's terms, and scanned goods take the customer's price", async () => {
  await open(0)
  await page.tap('扫描')
  expect(page.text()).toContain('请先选择客户')
  await page.tap('客户*', 'Pacific', '扫描')
  const missing = () => document.querySelectorAll('.row-fault').length
  expect(missing()).toBe(3)
  await page.tap('今天', '销售类型*', '现货批发')
  expect(missing()).toBe(1)
  scan(10)
  await vi.waitFor(() => expect(page.sent('SaleSo/Create')).toHaveLength(1))
  expect(page.sent('Price/GetNewRetailAndWholePrice')).toMatchObject([
    { ouId: 3, contactId: 521, currencyId: 2, newestPriceProductDto: [{ id: 100 }] },
  ])
  expect(page.sent('SaleSo/Create')).toMatchObject([
    {
      id: 0,
      status: 0,
      stockId: 0,
      customerId: 521,
      deliveryDate: dateText(new Date(), 'Y/m/d'),
      priceModeId: 11,
      currencyId: 2,
      exrateValue: 7.1,
      financeOuId: 3,
      remark: 'APP生成',
      deleteDtlIds: [],
      consignee: { consignee: 'Ann', consigneePhone: '136', adAreaLevel1: '上海市', logisticsId: 0 },
      saleSoContracts: [{ soId: 0 }],
      saleSoDtls: [
        {
          id: 0,
          skuId: 100,
          qty: 10,
          unitId: 7,
          unitName: '箱',
          factor: 12,
          baseUnitQty: 120,
          taxRate: 13,
          orgTaxSettlementPrice: 113,
          orgTaxSettlementAmount: 1130,
          taxSettlementAmount: 8023,
        },
      ],
    },
  ])
})

test.each([
  ['a currency without rate', { 'CurrencyExrate/GetCurrencyExrateByOuId': null }, '所选货币未设置汇率'],
  ['goods without a price', { 'Price/GetNewRetailAndWholePrice': [] }, '大衣 没有设置价格'],
  [
    'goods at a price of 0',
    { 'Price/GetNewRetailAndWholePrice': [{ skuId: 100, wholePrice: 0 }] },
    '大衣 的价格为 0，仍要录入？',
  ],
  [
    'goods without a wholesale unit',
    {
      'ProductManagement/Get': { multiUnitEnabled: true, unitId: 1, productName: '大衣' },
      'ProductUnitManagement/GetProductUnitList': [{ unitId: 1 }],
    },
    '商品 大衣 未设置默认批发单位',
  ],
  ['another price list', { 'SaleSo/Get': { ...header, priceModeId: 23 } }, '客户取价方式异常'],
  [
    'a customer without a bank',
    {
      'ContactCustomerManagement/GetContactDetail': { ...customer, contactBanks_ChildTable: [] },
      'SaleSo/Get': { ...header, hasDtl: false },
      'SaleSo/GetSaleSoDtlList': noLines,
    },
    '客户未设置默认银行',
  ],
])('%s is reported, and the order stays as it was', async (name, more, text) => {
  const isNew = name.includes('rate')
  await open(isNew ? 0 : 57, more as Replies)
  if (isNew) await page.tap('客户*', 'Pacific')
  else if (name.includes('bank')) await page.tap('更多', '更多信息', '客户*', 'Pacific')
  else await page.tap('扫描')
  if (name.includes('goods')) {
    page.replies['SaleSo/GetSaleSoDtlListBySkuIds'] = []
    scan(1)
  }
  await vi.waitFor(() => expect(page.text()).toContain(text))
  expect([...page.sent('SaleSo/Create'), ...page.sent('SaleSo/Update')]).toEqual([])
})

test('an order that exceeds the stock is cut instead of sent, and a second scan adds to its line', async () => {
  const short = { id: 1, skuId: 100, batchNo: '', qty: 5, invQty: 3, differenceQty: 2, barcode: '6900001' }
  await open(57, { 'InvDoManagement/CheckStock': [short] })
  await page.tap('送审')
  expect(page.text()).not.toContain('继续送审')
  await page.tap('自动调整差异')
  await vi.waitFor(() => expect(page.sent('SaleSo/Update')).toHaveLength(1))
  expect(page.sent('SaleSo/Update')).toMatchObject([
    { saleSoDtls: [{ id: 1, qty: 3, orgTaxSettlementAmount: 339 }], consignee: { logisticsId: 0 } },
  ])
  expect(page.sent('SaleSo/Send')).toEqual([])

  page.replies['InvDoManagement/CheckStock'] = []
  await page.tap('扫描')
  scan(3)
  await vi.waitFor(() => expect(page.sent('SaleSo/Update')).toHaveLength(2))
  expect(page.sent('SaleSo/Update')[1]).toMatchObject({ saleSoDtls: [{ id: 1, qty: 8, orgTaxSettlementAmount: 904 }] })
  expect(page.sent('InvDoManagement/CheckStock').at(-1)).toEqual(
    expect.objectContaining({
      billType: 1,
      id: 57,
      editProducts: [{ batchNo: '', skuId: 100, qty: 8 }],
      isJudgeNegative: false,
    }),
  )
})

test('a typed price changes the sum at once, and an unanswered circulation leads to its new bill', async () => {
  await open(57)
  await page.tap('修改')
  await page.type('结算价 6900001', '100')
  await page.tap('保存')
  await vi.waitFor(() => expect(page.sent('SaleSo/Update')).toHaveLength(1))
  expect(page.sent('SaleSo/Update')).toMatchObject([
    { saleSoDtls: [{ orgTaxSettlementPrice: 100, discount: 0.885, orgTaxSettlementAmount: 500 }] },
  ])
  page.close()
  let made = [90]
  await open(57, {
    'SaleSo/Get': { ...header, status: 4 },
    'SaleSo/GetJoinSaleDn': () => made,
    'SaleSo/Circulation': () => {
      made = [90, 91]
      return noConnection()
    },
  })
  await page.tap('流转出货单')
  await vi.waitFor(() => expect(page.stack.top?.address).toContain('=91'))
})

test("a shipment can't exceed its order, and an order that was ended early leads to its shipment", async () => {
  const line = { ...saved, sbillNo: 'XD1', deliveryQty: 3 }
  page = await openPage('pages/WholesaleApp/soldShipMentOrder/soldShipMentOrderDetails?id=57', {
    replies: {
      ...replies,
      'SaleDn/Get': { ...header, sbillNo: 'XD1', saleDnDelivery: null },
      'SaleDn/GetSaleDnDtlList': { pagedResultDtoList: { items: [line], totalCount: 1 }, totalDto: {} },
      'SaleDn/Update': { id: 57 },
    },
  })
  await page.type('6900001', '50')
  expect(page.text()).toContain('出货数量不能大于销售数量')
  await page.tap('保存')
  expect(page.sent('SaleDn/Update')).toMatchObject([{ saleDnDtls: [{ deliveryQty: 5 }] }])
  page.close()
  await open(57, { 'SaleSo/Get': { ...header, status: 6 }, 'SaleSo/GetJoinSaleDn': [90] })
  await page.tap('更多', '联查销售出货单')
  await vi.waitFor(() => expect(page.stack.top?.address).toContain('=90'))
})

test.each([
  [0, true],
  [3, true],
  [5, false],
])('a shipment of 5 pieces, of which %s went out, can become an outbound bill: %s', async (outQty, goesOn) => {
  page = await openPage('pages/WholesaleApp/soldShipMentOrder/soldShipMentOrderDetails?id=57', {
    replies: {
      ...replies,
      'SaleDn/Get': { ...header, status: 4, saleDnDelivery: null },
      // All of its order is on shipments: nothing more can be delivered of that.
      'SaleDn/GetSaleDnDtlList': linesOf({ ...saved, deliveryQty: 5, outQty, canDeliveryQty: 0 }),
    },
  })
  expect(page.text().includes('流转出库单')).toBe(goesOn)
})

test('saving the prices of one product also saves the quantity typed for another', async () => {
  await open(57, { 'SaleSo/GetSaleSoDtlList': linesOf(shirt, saved) })
  await page.type('6900009', '8')
  await page.tap('修改')
  await page.type('折扣 6900001', '0.9')
  await page.tap('保存')
  await vi.waitFor(() =>
    expect(page.sent('SaleSo/Update')).toMatchObject([
      {
        saleSoDtls: [
          { id: 2, qty: 8 },
          { id: 1, discount: 0.9 },
        ],
        deleteDtlIds: [],
      },
    ]),
  )
})

test('a tap adds a piece to all sizes only if their quantities are equal, or one for all was typed', async () => {
  const sizes = (...all: number[]) => all.map((qty, at) => ({ ...saved, id: at + 1, skuId: 100 + at, qty }))
  const quantities = () =>
    [...document.querySelectorAll<HTMLInputElement>('.editor-line input')]
      .filter((input) => input.getAttribute('aria-label')?.startsWith('数量'))
      .map(({ value }) => Number(value))
  const more = async () => {
    document.querySelector<HTMLElement>('.editor-all [aria-label="增加"]')!.click()
    await page.settle()
  }
  await open(57, { 'SaleSo/GetSaleSoDtlList': linesOf(...sizes(5, 5, 5)) })
  await page.tap('修改')
  await more()
  expect(quantities()).toEqual([6, 6, 6])
  page.close()
  await open(57, { 'SaleSo/GetSaleSoDtlList': linesOf(...sizes(2, 4, 6)) })
  await page.tap('修改')
  await more()
  expect(page.text()).toContain('各规格数量不同')
  expect(quantities()).toEqual([2, 4, 6])
  await page.type('每个规格数量', '7')
  await more()
  expect(quantities()).toEqual([8, 8, 8])
})

test('goods with several lines of a single size are offered no quantity for all sizes', async () => {
  await open(57, { 'SaleSo/GetSaleSoDtlList': linesOf(saved, { ...saved, id: 2, qty: 3 }) })
  await page.tap('修改')
  expect(document.querySelectorAll('.editor-line')).toHaveLength(2)
  expect(page.text()).not.toContain('每个规格数量')
})

test('the open price editor closes when a colleague has changed the order meanwhile', async () => {
  await open(57, { 'SaleSo/Update': refused('单据已被王强修改') })
  await page.tap('修改')
  await page.type('折扣 6900001', '0.9')
  page.replies['SaleSo/Get'] = { ...header, modifiedTime: '2', modifiedBy: '王强' }
  page.replies['SaleSo/GetSaleSoDtlList'] = linesOf({ ...saved, qty: 50 })
  await page.tap('保存')
  page.find('王强 刚刚修改了这张单据，现在显示的是最新内容。请核对后重新修改。')
  await page.tap('确定')
  expect(document.querySelector('.editor-line')).toBeNull()
})

test("after an unanswered save, the user sees a line's old and new quantity and the scanned pieces", async () => {
  await open(57, { 'SaleSo/Update': noConnection() })
  await page.tap('扫描')
  page.replies['SaleSo/GetSaleSoDtlList'] = { ...linesOf({ ...saved, qty: 7 }), totalDto: { qty: 7 } }
  scan(2)
  await vi.waitFor(() => expect(page.text()).toContain('之前 5，现在 7，刚才录入 2'))
})

test("a new order that is continued after a restart keeps its scans, and one begun anew doesn't", async () => {
  const scannedFor = () => storage.get('newBill:soldOrder')
  await open(0)
  await page.tap('客户*', 'Pacific')
  const first = scannedFor()
  // The app is killed while the camera is open.
  window.dispatchEvent(new Event('pagehide'))
  const typed = `typed:bill ${address}?id=0`
  const left = { [typed]: storage.get(typed) }
  page.close()
  expect([first, scannedFor()]).toEqual([expect.any(String), undefined])
  for (const answer of ['继续填写', '重新开始']) {
    await open(0, {}, left)
    await page.tap(answer)
    expect(scannedFor() === first).toBe(answer === '继续填写')
    page.close()
  }
})

test("a new order's unsaved scans end with its page, so they don't displace those of other bills", async () => {
  await open(0)
  const scans = `unsavedScans:soldOrder-${storage.get('newBill:soldOrder')}` as const
  storage.set(scans, { at: 1, rows: [{ ...coat, qty: 2 }] })
  page.close()
  expect(storage.get(scans)).toBeUndefined()
})

test('pieces left on the scan page are named before an order is sent, and stay with the order', async () => {
  await open(0)
  await page.tap('客户*', 'Pacific')
  const draft = storage.get('newBill:soldOrder')
  scan(2)
  await vi.waitFor(() => page.find('送审'))
  // Goods were still scanned while the order was saved for the first time.
  const rows = [{ ...coat, qty: 5 }]
  storage.set(`unsavedScans:soldOrder-${draft}`, { at: 1, rows })
  await page.tap('送审')
  page.find('扫描页还有 5 件没有加入单据')
  await page.tap('返回')
  expect(page.sent('SaleSo/Send')).toEqual([])
  page.close()
  expect(storage.get('unsavedScans:soldOrder-57')?.rows).toEqual(rows)
  await open(57, {}, { 'unsavedScans:soldOrder-57': { at: 1, rows } })
  await page.tap('送审', '仍然送审')
  expect(page.sent('SaleSo/Send')).toHaveLength(1)
})

test('pieces scanned while a new order was being saved are added to it, and leave the scan page', async () => {
  await open(0)
  await page.tap('客户*', 'Pacific')
  const own = `unsavedScans:soldOrder-${storage.get('newBill:soldOrder')}`
  scan(2)
  await vi.waitFor(() => page.find('送审'))
  // The open scan page still uses the order's first name.
  storage.set(own, { at: 1, rows: [{ ...coat, qty: 5 }] })
  scan(5)
  await vi.waitFor(() => expect(page.sent('SaleSo/Update')).toHaveLength(1))
  await page.tap('送审')
  expect(page.text()).not.toContain('扫描页还有')
  expect([storage.get(own), storage.get('unsavedScans:soldOrder-57')]).toEqual([undefined, undefined])
})

test('the scans of a new order stay with it when its header is saved first', async () => {
  const rows = [{ ...coat, qty: 2 }]
  const whole = { ...header, id: 0, deliveryDate: '2027-01-05', consignee: {}, saleSoContracts: [] }
  const sums = { totalCount: 0, totalQty: 0, savedQty: 0, totals: {}, amount: 0 }
  const held = {
    id: 0,
    draft: 'd',
    header: whole,
    lines: [],
    ...sums,
    isModify: true,
    began: { header: whole, lines: [] },
  }
  await open(0, {}, { [`typed:bill ${address}?id=0`]: { held, at: 1 }, 'unsavedScans:soldOrder-d': { at: 1, rows } })
  await page.tap('继续填写', '保存')

  await vi.waitFor(() => expect(storage.get('unsavedScans:soldOrder-57')?.rows).toEqual(rows))
})

test('scans that an unanswered new order has taken leave the scan page once the order is found', async () => {
  const made = { id: 57, billCode: 'XD57', createdTime: new Date().toISOString(), customerName: 'Pacific', qty: 2 }
  await open(
    0,
    {
      'SaleSo/Create': noConnection(),
      'SaleSo/GetList': { pagedResultDtoList: { items: [made], totalCount: 1 } },
    },
    { 'newBill:soldOrder': true },
  )
  await page.tap('客户*', 'Pacific')
  const rows = [{ ...coat, qty: 2 }]
  storage.set('unsavedScans:soldOrder-0', { at: 1, rows })
  const left = vi.fn()
  const stop = events.on('scansSaved', left)
  scan(2)
  await vi.waitFor(() => page.find('没有收到保存结果'))
  await page.tap('确定')
  scan(2)
  await vi.waitFor(() => page.find('XD57'))
  await page.tap('XD57')
  await vi.waitFor(() => expect(left.mock.calls).toEqual([['soldOrder-0', rows]]))
  expect([page.sent('SaleSo/Create').length, page.sent('SaleSo/Update')]).toEqual([1, []])
  stop()
})

test("scans of a new order aren't added to an earlier order found meanwhile, but offered there", async () => {
  const made = { id: 57, billCode: 'XD57', createdTime: new Date().toISOString(), customerName: 'Pacific', qty: 2 }
  const more = {
    'SaleSo/Create': noConnection(),
    'SaleSo/GetList': { pagedResultDtoList: { items: [made], totalCount: 1 } },
  }
  const attempt = 'attempt:bill:soldOrder-0'
  await open(0, more)
  await page.tap('客户*', 'Pacific')
  scan(2)
  await vi.waitFor(() => page.find('没有收到保存结果'))
  const left = { [attempt]: storage.get(attempt) }
  page.close()

  await open(0, more, left)
  await page.tap('客户*', 'Pacific')
  await page.stack.open('pages/scanTest/scanTest')
  const rows = [{ ...coat, qty: 60 }]
  storage.set(`unsavedScans:soldOrder-${storage.get('newBill:soldOrder')}`, { at: 1, rows })
  scan(60)
  await vi.waitFor(() => page.find('XD57'))
  await page.tap('XD57')
  await vi.waitFor(() => expect(page.stack.top?.address).toBe(`${address}?id=57`))
  expect(storage.get('unsavedScans:soldOrder-57')?.rows).toEqual(rows)
  expect(page.sent('SaleSo/Update')).toEqual([])
})

test('a message that names its order by a code instead of an id opens no new order', async () => {
  page = await openPage('pages/WholesaleApp/salesOrderDocuments/salesOrderDocumentsModify?id=XD57', { replies })
  await vi.waitFor(() => expect(page.text()).toContain('没有找到这张单据'))
  expect(page.text()).not.toContain('手工添加')
})

test('a product is deleted with all its sizes, and a quantity of more than 9 digits is refused', async () => {
  const below = { ...saved, id: 2, skuId: 101, barcode: '6900002' }
  const all = [saved, below, { ...below, id: 3, productCode: 'D10' }]
  await open(57, {
    'SaleSo/GetSaleSoDtlList': ({ fields }: { fields: { skipCount: number } }) => ({
      pagedResultDtoList: { items: fields.skipCount ? all.slice(1) : [saved], totalCount: 3 },
      totalDto: {},
    }),
  })
  await page.tap('修改')
  expect(document.querySelectorAll('.editor-line')).toHaveLength(2)
  await page.type('数量 6900001', '1234567890')
  expect(page.text()).toContain('最多 9 位整数')
  await page.tap('删除商品', '删除')
  await vi.waitFor(() => expect(page.sent('SaleSo/Update')).toMatchObject([{ saleSoDtls: [], deleteDtlIds: [1, 2] }]))
})

test("the order list's first tab can be filtered by review state, and customers are found by name", async () => {
  page = await openPage('pages/WholesaleApp/salesOrderDocuments/salesOrderDocumentsList', {
    replies: { ...replies, 'SaleSo/GetList': { pagedResultDtoList: { items: [], totalCount: 0 } } },
  })
  const last = () => page.sent('SaleSo/GetList').at(-1)
  await page.tap('未出库', '已送审')
  expect(last()).toMatchObject({ BusinessStatus: 1, Status: [1] })
  await page.tap('部分出库')
  expect(last()).toMatchObject({ BusinessStatus: 2, Status: [] })
  await page.tap('筛选', '客户')
  const input = [...document.querySelectorAll<HTMLInputElement>('.search input')].at(-1)!
  input.value = 'Pac'
  input.dispatchEvent(new Event('input'))
  await vi.waitFor(() =>
    expect(page.sent('ContactCustomerManagement/GetCustomerPage').at(-1)).toMatchObject({
      serachKey: 'Pac',
      contactWorkPropertyId: -1,
    }),
  )
})

test('orders listed by another bill stay listed after a refresh, until the user changes the tab', async () => {
  page = await openPage('pages/WholesaleApp/salesOrderDocuments/salesOrderDocumentsList?ids=57,58', {
    replies: { ...replies, 'SaleSo/GetList': { pagedResultDtoList: { items: [], totalCount: 0 } } },
  })
  refreshSet()
  await page.settle()
  const found = { Ids: ['57', '58'], BillDateStart: '', SaleOuId: [], BusinessStatus: 0 }
  expect(page.sent('SaleSo/GetList')).toMatchObject([found, found])
  await page.tap('部分出库')
  expect(page.sent('SaleSo/GetList').at(-1)).toMatchObject({ Ids: [], SaleOuId: [3], BusinessStatus: 2 })
})

test('a scanned carton has as many pieces as its own product says', async () => {
  await open(57, {
    'SaleSo/GetSaleSoDtlListBySkuIds': [],
    'ProductUnitManagement/GetProductUnitList': [
      { unitId: 1, factor: 1 },
      { unitId: 7, unitName: '箱', factor: 20, isDefaultWhole: true },
    ],
  })
  scan(10)
  await vi.waitFor(() => expect(page.sent('SaleSo/Update')).toHaveLength(1))
  expect(page.sent('SaleSo/Update')).toMatchObject([
    { saleSoDtls: [{ qty: 10, unitName: '箱', factor: 20, baseUnitQty: 200 }] },
  ])
})

test('an order without lines takes its first goods, even if the service omits empty lists', async () => {
  await open(57, {
    'SaleSo/GetSaleSoDtlList': {},
    'SaleSo/GetSaleSoDtlListBySkuIds': null,
    'ContactSupplierManagement/GetTaxRate': null,
    'ProductUnitManagement/GetBasProductUnitFactor': null,
  })
  scan(2)
  await vi.waitFor(() => expect(page.sent('SaleSo/Update')).toMatchObject([{ saleSoDtls: [{ skuId: 100, qty: 2 }] }]))
})

test('a price with fractions of a cent is kept while a long quantity is typed digit by digit', async () => {
  const modes = { amountComputationModeId: 2, taxComputationModeId: 1, priceModeId: 11, exrateValue: 1 }
  const cheap = {
    ...saved,
    taxRate: 0,
    orgPrice: 0.035,
    orgTaxPrice: 0.035,
    orgSettlementPrice: 0.035,
    orgTaxSettlementPrice: 0.035,
  }
  await open(57, { 'SaleSo/Get': { ...header, ...modes }, 'SaleSo/GetSaleSoDtlList': linesOf(cheap) })
  const input = document.querySelector<HTMLInputElement>('input[aria-label="6900001"]')!
  input.dispatchEvent(new FocusEvent('focusin', { bubbles: true }))
  for (const text of ['1', '10', '100', '1000']) {
    input.value = text
    input.dispatchEvent(new Event('input', { bubbles: true }))
    await page.settle()
  }
  await page.tap('保存')
  await vi.waitFor(() => expect(page.sent('SaleSo/Update')).toHaveLength(1))
  expect(page.sent('SaleSo/Update')).toMatchObject([{ saleSoDtls: [{ qty: 1000, orgSettlementAmount: 35 }] }])
})

test('a file uploaded during the save of scanned pieces stays on the order for the next save', async () => {
  const answers: Record<string, () => void> = {}
  const later = (name: string, answer: unknown) => () => new Promise((done) => (answers[name] = () => done(answer)))
  // Its service leaves out empty lists.
  await open(57, {
    'SaleSo/Update': later('save', { id: 57 }),
    'FileTransfer/Upload': later('file', [{ isSuccess: true, sourceFileName: '合同.pdf', fileKey: 'files/1' }]),
  })
  document.querySelector<HTMLElement>('header.app-bar .btn')!.click()
  await page.tap('附件')
  const input = document.querySelector<HTMLInputElement>('input[type=file]')!
  Object.defineProperty(input, 'files', { value: [new File(['contract'], '合同.pdf')] })
  input.dispatchEvent(new Event('change'))
  await vi.waitFor(() => expect(answers.file).toBeDefined())
  scan(1)
  await vi.waitFor(() => expect(answers.save).toBeDefined())
  answers.file()
  await page.settle()
  const before = page.sent('SaleSo/Get').length
  answers.save()
  await vi.waitFor(() => expect(page.sent('SaleSo/Get').length).toBeGreaterThan(before))
  await page.settle()
  await vi.waitFor(() => page.find('删除 合同.pdf'))
  await page.tap('保存')
  expect(page.sent('SaleSo/Update').at(-1)).toMatchObject({ saleSoAttachments: [{ fileUrl: 'files/1' }] })
  answers.save()
})

test('a chain that sells by the metre can order fractions, also of goods added by hand', async () => {
  const cloth = {
    ...coat,
    skuId: 101,
    productId: 10,
    productCode: 'M1',
    productName: '呢料',
    colorName: '灰',
    sizeName: '',
  }
  const settings = { ...parameters, Sys0001: '1' }
  await open(57, {
    'BasParaConfig/GetParasByCodes': Object.entries(settings).map(([paraCode, paraValue]) => ({ paraCode, paraValue })),
    'ProductManagement/GetListByCondition': { items: [{ ...cloth, id: 10 }], totalCount: 1 },
    'SkuManagement/GetProductDetail': { items: [cloth], totalCount: 1 },
    'SaleSo/GetSaleSoDtlListBySkuIds': [],
    'Price/GetNewRetailAndWholePrice': [{ skuId: 101, wholePrice: 60 }],
  })
  await page.tap('手工添加', '呢料')
  await vi.waitFor(() => page.find('灰'))
  await page.type('灰', '12.5')
  await page.tap('确定', '选好了')
  await vi.waitFor(() =>
    expect(page.sent('SaleSo/Update')).toMatchObject([{ saleSoDtls: [{ skuId: 101, qty: 12.5 }] }]),
  )
})

test('a tablet opens no new shipment beside an empty list, because shipments are made from orders', async () => {
  page = await openPage('pages/WholesaleApp/soldShipMentOrder/soldShipMentOrderList', {
    replies: { ...replies, 'SaleDn/GetList': { items: [], totalCount: 0 } },
  })
  await page.tap('未生成')
  expect(page.stack.top!.panes.get('right')?.top).toBeUndefined()
})

test('a line counted in cartons shows that unit, on the order and in the editor', async () => {
  const cartons = { ...saved, qty: 10, factor: 12, unitName: '箱' }
  await open(57, { 'SaleSo/GetSaleSoDtlList': linesOf(cartons, { ...cartons, id: 2, factor: 1, unitName: '件' }) })
  expect(page.text().match(/单位 ./g)).toEqual(['单位 箱'])
  await page.tap('修改')
  expect(page.text().match(/单位 ./g)).toEqual(['单位 箱', '单位 箱'])
})
