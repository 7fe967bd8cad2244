import { afterEach, expect, test, vi } from 'vitest'
import { addUnsaved, type BillLine } from '@/bills/lines'
import { tillIsOpen } from '@/pos/counter'
import { startScanInputs } from '@/scan'
import { openPage, storeUser, type Replies, type Sent } from '#test/openPage'
import { storage } from '#test/storage'
import './ApplicationPage.vue'
import './ChooserPage.vue'
import './DetailsPage.vue'
import { atDiscount, atPrice, newLine, withQty } from './terms'

const places = { Sys0002: '2', Sys0004: '2', Sys0006: '2' }
const shirt = {
  skuId: 11,
  skuCode: 'S11',
  productId: 1,
  productCode: 'S',
  productName: '校服衬衫',
  barcode: '6901',
  specName: '白,M',
  retailPrice: 100,
  brandId: 5,
}

test.each([
  ['a discount is cut, not rounded', (line: BillLine) => atDiscount(line, '0.855', places), [0.85, 85, 3400]],
  ['57 % of 100 are 57', (line: BillLine) => atDiscount(line, 0.57, places), [0.57, 57, 2280]],
  [
    'nobody pays more than the retail price by a discount',
    (line: BillLine) => atDiscount(line, 1.5, places),
    [1, 100, 4000],
  ],
  ['a price stays as agreed', (line: BillLine) => atPrice(line, '66.6', places), [0.66, 66.6, 2664]],
  [
    'the price is that of a piece',
    (line: BillLine) => withQty(atPrice(line, 66.6, places), 3, places),
    [0.66, 66.6, 199.8],
  ],
])('%s', (_case, agree, [discount, payPrice, payamount]) => {
  expect(agree(newLine(shirt, 40, places))).toMatchObject({ discount, payPrice, payamount })
})

const address = 'pages/mobilePOS/POSCashier/groupPurchase/groupPurchaseDetailRouter/groupPurchaseDetailRouter'
const line = {
  ...shirt,
  id: 71,
  barCode: '6901',
  skuSpecValue: '白,M',
  qty: 40,
  discount: 1,
  // A new application has brought these amounts.
  payPrice: 4000,
  payamount: 4000,
  groupId: 1,
  grouponReqId: 7,
}
const saved = {
  id: 7,
  billCode: 'TG7',
  status: 0,
  ouId: 3,
  ouName: '示范零售',
  shopId: 11,
  shopName: '人民路店',
  customer: '求是小学',
  restrictTypeId: 2,
  remark: '',
  sdGrouponReqBrand: [{ brandId: 5, brandName: '青禾' }],
}
const replies: Replies = {
  'ModuleManagement/GetButtonPermission': {},
  'BasParaConfig/GetParasByCodes': [],
  'SdGrouponReq/Gets': saved,
  'SdGrouponReq/GetReqProductDetail': { items: [line, { ...line, id: 72, skuId: 12, barCode: '6902' }], totalCount: 2 },
  'SdGrouponReq/Creates': 7,
  'SdGrouponReq/Updates': 7,
  'SdGrouponReq/SaveReqProductDtl': null,
  'SdGrouponReq/BatchDeleteReqProductDetail': null,
  'BrandManagement/GetAllForSelectPost': {
    items: [
      { id: '5', brandName: '青禾' },
      { id: '6', brandName: '云麦' },
    ],
  },
}

startScanInputs()
let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())
const open = async (id: number, more: Replies = {}) =>
  void (page = await openPage(`${address}?id=${id}`, {
    user: storeUser,
    storage: { CurrentShop: { id: 11, code: 'S11', name: '人民路店', stockId: 21, stockName: '人民路店仓' } },
    replies: { ...replies, ...more },
  }))

test('a new application needs a customer, a brand and a discount before it can be saved', async () => {
  await open(-1)
  await page.tap('保存')
  expect(page.text()).toContain('请填写客户信息！')
  await page.type('客户', '求是小学')
  await page.tap('保存')
  expect(page.text()).toContain('请填写品牌信息！')
  await page.tap('请选择')
  await vi.waitFor(() => page.find('青禾'))
  await page.tap('青禾', '确定')
  await page.type('团队金额', '5000')
  await page.tap('保存')
  expect(page.text()).toContain('请填写团队折扣！')
  expect(page.sent('SdGrouponReq/Creates')).toEqual([])
  await page.type('团队折扣，如 0.85', '0.85')
  await page.type('备注', '长'.repeat(250))
  await page.tap('保存')
  expect(page.sent('SdGrouponReq/Creates')).toMatchObject([
    {
      id: 0,
      sdGrouponReqDtls: [],
      sdGrouponReqBrand: [{ brandId: 5, grouponReqId: 0, id: 0 }],
      sdGrouponReq: {
        customer: '求是小学',
        shopId: 11,
        restrictTypeId: 1,
        grouponAmount: 5000,
        grouponDiscount: 0.85,
        pickupMultipleEnabled: false,
        pickupDateStart: '',
        remark: '长'.repeat(200),
        status: 0,
      },
    },
  ])
})

test.each([
  [address, 'MPOS'],
  ['pages/Report/grouppurchase/detail', 'allChannelsInvoice'],
])('the page %s offers only shops that the user has a right to there', async (route, routeName) => {
  page = await openPage(`${route}?id=-1`, { replies: { ...replies, 'ShopManagement/GetAllForSelect': { items: [] } } })
  await page.tap('店铺')
  expect(page.sent('ShopManagement/GetAllForSelect')).toMatchObject([{ ouId: 3, routeName }])
})

test('goods are added and deleted at once on a saved application, and other changes are kept', async () => {
  await open(7)
  expect(page.text()).toContain('¥100.00')
  await page.type('客户', '求是中学')
  storage.set('groupPurchaseChosen', [newLine({ ...shirt, skuId: 13 }, 2, places)])
  await page.stack.open('/pages/mobilePOS/POSCashier/groupPurchase/commodityDetail')
  await page.stack.back()
  await page.settle()
  expect(page.sent('SdGrouponReq/Updates')).toMatchObject([
    { sdGrouponReq: { customer: '求是中学' }, sdGrouponReqDtls: [] },
  ])
  expect(page.sent('SdGrouponReq/SaveReqProductDtl')).toMatchObject([
    { grouponReqId: 7, sdGrouponReqDtl: [{ id: 0, skuId: 13, qty: 2, payamount: 200 }] },
  ])

  await page.tap('删除')
  expect(page.sent('SdGrouponReq/BatchDeleteReqProductDetail')).toMatchObject([{ grouponReqId: 7, dtlIds: [72] }])
})

test.each([
  ['none', []],
  ['an empty one', [{ paraCode: 'Sys0006', paraValue: '' }]],
])("amounts have the decimals of the application's organisation, whose setting is %s", async (_case, parameters) => {
  await open(7, {
    'SdGrouponReq/Gets': { ...saved, ouId: 31 },
    'BasParaConfig/GetParasByCodes': ({ fields }: Sent) =>
      fields.ouId === 31 ? parameters : [{ paraCode: 'Sys0006', paraValue: '0' }],
    'SkuManagement/GetProductDetail': { items: [{ ...shirt, skuId: 13, productName: '拿铁', retailPrice: 19.5 }] },
    'CategoryManagement/GetCategoryTree': [],
  })
  await page.tap('选商品', '拿铁')
  await vi.waitFor(() =>
    expect(page.sent('SdGrouponReq/SaveReqProductDtl')).toMatchObject([{ sdGrouponReqDtl: [{ payamount: 19.5 }] }]),
  )
})

test('a category lists the goods of all categories below it', async () => {
  const blouses = { id: 22, categoryName: '上衣' }
  await open(7, {
    'SkuManagement/GetProductDetail': { items: [] },
    'CategoryManagement/GetCategoryTree': [
      {
        childNodes: [
          { id: 2, categoryName: '女装', childNodes: [blouses] },
          { id: 3, categoryName: '男装' },
        ],
      },
    ],
  })
  await page.tap('选商品', '分类')
  const askedCategories = () => page.sent('SkuManagement/GetProductDetail').at(-1)?.categoryId
  await vi.waitFor(() => expect(askedCategories()).toEqual([2, 22]))
  await page.tap('男装')
  await vi.waitFor(() => expect(askedCategories()).toEqual([3]))
})

test.each([
  ['all count', {}, [6903, 6904], ''],
  ['none counts where only the amount is agreed on', { restrictTypeId: 1 }, [], '这里不能扫码'],
  ['none counts once it is sent', { status: 2 }, [], '这里不能扫码'],
  ['none counts without a brand', { sdGrouponReqBrand: [] }, [], '请填写品牌信息！'],
])('of two articles scanned in quick succession, %s', async (_case, header, added, refusal) => {
  const vibrate = vi.fn()
  Object.assign(navigator, { vibrate })
  await open(7, {
    'SdGrouponReq/Gets': { ...saved, ...header },
    'SkuManagement/GetProductDetail': ({ fields }: Sent) => ({
      items: [{ ...shirt, skuId: Number(fields.barCode), barcode: fields.barCode }],
    }),
  })
  for (const code of ['6903', '6904']) window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code } }))
  const lines = () =>
    page
      .sent('SdGrouponReq/SaveReqProductDtl')
      .flatMap(({ sdGrouponReqDtl }) => (sdGrouponReqDtl as { skuId: number }[]).map(({ skuId }) => skuId))
  await vi.waitFor(() => expect(lines()).toEqual(added))
  await page.settle()
  expect(page.sent('SkuManagement/GetProductDetail')).toHaveLength(added.length)
  // Each refused code is heard and felt.
  await vi.waitFor(() => expect(vibrate.mock.calls).toEqual(refusal ? [[[400]], [[400]]] : []))
  expect(page.text()).toContain(refusal)
})

test("goods of a group purchase can have the counter's options at the till", async () => {
  await open(7, {
    'SkuManagement/GetProductDetail': { items: [{ ...shirt, skuId: 13, productName: '拿铁' }] },
    'CategoryManagement/GetCategoryTree': [],
    'SdQrFood/GetOneProductProperty': [
      {
        propertyCode: 'T',
        propertyName: '温度',
        basPropertyValueList: ['热', '冰'].map((name) => ({ propertyValueCode: name, propertyValueName: name })),
      },
    ],
  })
  tillIsOpen.value = true
  await page.tap('选商品', '规格数量', '冰', '加入')
  tillIsOpen.value = false
  await vi.waitFor(() =>
    expect(page.sent('SdGrouponReq/SaveReqProductDtl')).toMatchObject([
      { sdGrouponReqDtl: [{ skuId: 13, productProperty: '冰' }] },
    ]),
  )
})

test('a new application keeps the same drink with different options on separate lines', () => {
  const drinks = (productProperty: string, qty: number) => newLine({ ...shirt, productProperty }, qty, places)
  const merge = (line: BillLine, row: BillLine) => ({ ...line, qty: Number(line.qty) + Number(row.qty) })
  const bill = {
    kind: { qtyKey: 'qty', savedWhole: { merge } },
    lines: [],
    totalQty: 0,
    totalCount: 0,
    isDtlModify: false,
  }
  addUnsaved(bill as never, [drinks('热', 1), drinks('冰', 2), drinks('热', 2)])
  expect(bill).toMatchObject({
    lines: [
      { productProperty: '热', qty: 3 },
      { productProperty: '冰', qty: 2 },
    ],
    totalQty: 5,
  })
})

test('a new price holds for all lines of a SKU, each with its own quantity', async () => {
  await open(7, {
    'BasParaConfig/GetParasByCodes': Object.entries(places).map(([paraCode, paraValue]) => ({ paraCode, paraValue })),
    'SdGrouponReq/GetReqProductDetail': {
      items: [
        { ...line, qty: 1, payPrice: 100, payamount: 100 },
        { ...line, id: 72, qty: 2, payPrice: 100, payamount: 200 },
      ],
      totalCount: 2,
    },
  })
  await page.tap('¥100.00')
  await page.type('单价', '80')
  await page.tap('确定', '保存')
  expect(page.sent('SdGrouponReq/Updates')).toMatchObject([
    {
      sdGrouponReqDtls: [
        { id: 71, qty: 1, payPrice: 80, payamount: 80 },
        { id: 72, qty: 2, payPrice: 80, payamount: 160 },
      ],
    },
  ])
})

test("saving a remark keeps a colleague's new discount, and sending first shows unread changes", async () => {
  const agreed = { ...saved, restrictTypeId: 1, grouponAmount: 5000, grouponDiscount: 0.9 }
  await open(7, {
    'SdGrouponReq/Gets': agreed,
    'SdGrouponReq/GetReqProductDetail': { items: [], totalCount: 0 },
    'SdGrouponReq/Send': { succeeded: true },
  })
  await page.type('备注', '下午来')
  page.replies['SdGrouponReq/Gets'] = { ...agreed, grouponDiscount: 0.8 }
  await page.tap('保存')
  expect(page.sent('SdGrouponReq/Updates')).toMatchObject([
    { sdGrouponReq: { remark: '下午来', grouponDiscount: 0.8 } },
  ])
  page.replies['SdGrouponReq/Gets'] = { ...agreed, grouponDiscount: 0.7 }
  await page.tap('送审')
  expect(page.text()).toContain('折扣 0.8 → 0.7')
  expect(page.sent('SdGrouponReq/Send')).toEqual([])
})

test('a review that is refused says why', async () => {
  await open(7, { 'SdGrouponReq/Send': { succeeded: false, message: '客户已停用' } })
  await page.tap('送审')
  expect(page.requests.find(({ name }) => name === 'SdGrouponReq/Send')?.body).toMatchObject([
    { id: '7', moduleUrl: 'groupPurchase', checkResult: 1, ouId: 3 },
  ])
  expect(page.text()).toContain('客户已停用')
})

test("the office list starts with today's applications, in the service's date format", async () => {
  page = await openPage('pages/Report/grouppurchase/index', {
    replies: { ...replies, 'SdGrouponReq/GetAll': { items: [], totalCount: 0 } },
  })
  await vi.waitFor(() => expect(page.sent('SdGrouponReq/GetAll')).toHaveLength(1))
  const [{ created_Time_Start: from, created_Time_End: until }] = page.sent('SdGrouponReq/GetAll')
  const moment = (text: unknown) => Date.parse(String(text).replaceAll('/', '-'))
  expect(from).toMatch(/^\d{4}\/\d\d\/\d\dT\d\d:00:00\.000Z$/)
  expect(moment(until) - moment(from)).toBeLessThan(86_400_000)
})
