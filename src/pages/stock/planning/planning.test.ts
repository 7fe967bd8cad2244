import { afterEach, expect, test, vi } from 'vitest'
import type { ScanRow } from '@/bills/questions'
import { dateText } from '@/common'
import { shownToast } from '@/platform'
import { noConnection, officeUser, openPage, refused, storeUser, type Replies, type Sent } from '#test/openPage'
import { storage } from '#test/storage'
import { assumedCalls } from './calls'
import { launchDateOf } from './newProduct/launchDate'

const CurrentShop = { id: 11, name: '人民路店', code: 'S11', stockId: 21, stockName: '人民路店仓' }
const shirt = {
  skuId: 100,
  skuCode: 'T1-M',
  barcode: '6900001',
  productId: 9,
  productCode: 'T1',
  productName: '上衣',
  retailPrice: 100,
  specName: '白,M',
  saleDate: '2027-03-01T00:00:00Z',
}
const cap = {
  ...shirt,
  skuId: 200,
  skuCode: 'M1',
  barcode: '6900002',
  productId: 8,
  productCode: 'M1',
  productName: '棒球帽',
  specName: '黑',
}
const rights = {
  Create: true,
  Update: true,
  Send: true,
  Audit: true,
  AntiAudit: true,
  Delete: true,
  DeleteDtl: true,
  Circulation: true,
}

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())

async function open(address: string, replies: Replies, user = officeUser) {
  page = await openPage(`pages/inv/${address}`, {
    user,
    storage: { CurrentShop },
    replies: { 'ModuleManagement/GetButtonPermission': rights, 'BasParaConfig/GetParasByCodes': [], ...replies },
  })
}

/** The scan page comes back with these goods. */
async function scan(...rows: object[]) {
  await page.tap('扫描')
  expect(page.stack.top?.route).toBe('pages/inv/offlineScan/offlineScan')
  storage.set('fastResult', rows as ScanRow[])
  await page.stack.back()
  await page.settle()
}

test.each([
  ["the day in the user's own zone", { saleDate: '2027-02-28T18:00:00Z' }, '2027-03-01'],
  ["the organisation's day comes first", { saleDate: '2027-03-01', ouSaleDate: '2027-04-01' }, '2027-04-01'],
  ['an organisation without a day', { saleDate: '2027-03-01', ouSaleDate: '3000-12-31T00:00:00Z' }, '2027-03-01'],
  ['the year 1', { saleDate: '0001-01-01T00:00:00' }, ''],
  ['the year 3000', { saleDate: '3000-12-31T00:00:00' }, ''],
  ['nothing', {}, ''],
])('launch date: %s', (_case, row, date) => expect(launchDateOf(row)).toBe(date))

const newOrder: Replies = {
  'NewProductOrder/Get': {
    id: 57,
    billCode: 'XP57',
    status: 0,
    ouId: 3,
    shopId: 11,
    shopName: '人民路店',
    orderType: 1,
    productYear: '',
  },
  'NewProductOrder/GetHorizontalDtl': [
    {
      ...shirt,
      barcode: undefined,
      barCode: '6900001',
      id: 1,
      qty: 5,
      total: 5,
      price: 40,
      amount: 200,
      launchDate: '2027-03-01',
    },
  ],
  'NewProductOrder/Create2': { id: 57 },
  'NewProductOrder/Update2': null,
  'Price/GetWholePrice': [
    { skuId: 100, wholePrice: 50, price: 100 },
    { skuId: 200, price: 30 },
  ],
  'PublicManagement/GetSysSD0086': null,
}

test('a new order waits for the prices of its goods, and is saved once they arrive', async () => {
  let answer = (_prices: unknown) => {}
  await open(
    'demandForecast/demandForecastDetail?id=-1&from=demandForecast',
    { ...newOrder, 'Price/GetWholePrice': () => new Promise((resolve) => (answer = resolve)) },
    storeUser,
  )
  await scan({ ...shirt, qty: 2 }, { ...cap, qty: 1, saleDate: '0001-01-01T00:00:00Z' })
  expect(page.sent('Price/GetWholePrice')).toMatchObject([
    { OuId: 3, ShopId: 11, newestPriceProductDto: [{ id: 100 }, { id: 200 }] },
  ])
  await page.tap('保存')
  expect(page.text()).toContain('明细上市日期不能为空!')
  await page.tap('请选择')
  // The calendar's code is loaded when it is first used.
  await vi.waitFor(() => page.find('今天'))
  await page.tap('今天', '保存')
  expect(page.sent('NewProductOrder/Create2')).toEqual([])
  answer([
    { skuId: 100, wholePrice: 50, price: 100 },
    { skuId: 200, wholePrice: null, price: 30 },
  ])
  await vi.waitFor(() => expect(page.sent('NewProductOrder/Create2')).toHaveLength(1))
  const [body] = page.sent('NewProductOrder/Create2')
  expect(body).toMatchObject({
    id: 0,
    shopId: 11,
    shopCode: 'S11',
    inStockId: 21,
    orderType: 1,
    productYear: '0',
    isApp: true,
    detail: [
      {
        id: 0,
        skuId: 100,
        barCode: '6900001',
        colorName: '白',
        sizeName: 'M',
        qty: 2,
        total: 2,
        price: 50,
        amount: 100,
        payamount: 200,
        launchDate: '2027-03-01',
      },
      { skuId: 200, price: 30, amount: 30, launchDate: dateText(new Date(), 'Y-m-d') },
    ],
  })
  expect((body.detail as object[])[0]).not.toHaveProperty('barcode')
})

test('prices that a reload has cut off are asked for once more before an order is saved', async () => {
  const address = 'demandForecast/demandForecastDetail?id=-1&from=demandForecast'
  await open(address, { ...newOrder, 'Price/GetWholePrice': () => new Promise(() => {}) }, storeUser)
  await scan({ ...shirt, qty: 2 })
  const left = storage.left()
  page.close()
  page = await openPage(`pages/inv/${address}`, {
    user: storeUser,
    storage: left,
    replies: { 'ModuleManagement/GetButtonPermission': rights, ...newOrder },
  })
  await page.tap('保存')
  await vi.waitFor(() =>
    expect(page.sent('NewProductOrder/Create2')).toMatchObject([{ detail: [{ price: 50, amount: 100 }] }]),
  )
})

test('an order without prices is saved only if the user agrees, and loads them when it is reopened', async () => {
  const address = 'demandForecast/demandForecastDetail?id=-1&from=repairInvoice'
  await open(address, { ...newOrder, 'Price/GetWholePrice': noConnection() }, storeUser)
  await scan({ ...shirt, qty: 2 })
  await page.tap('保存')
  expect(page.text()).toContain('价格没有取到，仍要保存？')
  expect(page.sent('NewProductOrder/Create2')).toEqual([])
  await page.tap('仍要保存')
  await vi.waitFor(() => expect(page.sent('NewProductOrder/Create2')).toHaveLength(1))
  page.close()

  const lines = (newOrder['NewProductOrder/GetHorizontalDtl'] as object[]).map((line) => ({ ...line, price: 0 }))
  await open(address.replace('-1', '57'), { ...newOrder, 'NewProductOrder/GetHorizontalDtl': lines }, storeUser)
  await vi.waitFor(() => expect(page.sent('Price/GetWholePrice')).toHaveLength(1))
})

test('an order without lines opens, though its service answers nothing for them', async () => {
  const address = 'demandForecast/demandForecastDetail?id=57&from=demandForecast'
  await open(address, { ...newOrder, 'NewProductOrder/GetHorizontalDtl': null })
  expect(page.text()).toContain('还没有明细')
})

test("a new scan replaces the quantity and needs saved lines, and an order in effect can't be reversed", async () => {
  const [line] = newOrder['NewProductOrder/GetHorizontalDtl'] as object[]
  await open('demandForecast/demandForecastDetail?id=57&from=demandForecast', {
    ...newOrder,
    'NewProductOrder/GetHorizontalDtl': [line, { ...line, id: 2, skuId: 101 }],
  })
  await scan({ ...shirt, qty: 2 }, { ...shirt, skuId: 101, qty: 7 }, { ...cap, qty: 1, saleDate: undefined })
  expect(shownToast.now?.text).toBe('已有的 2 种改为这次的数量：上衣 5 → 2')
  // Only the cap has no day yet.
  await page.tap('设置日期')
  await vi.waitFor(() => page.find('今天'))
  await page.tap('今天', '扫描')
  expect(page.text()).toContain('请先保存修改的明细数据！')
  await page.tap('保存')
  expect(page.sent('NewProductOrder/Update2')).toMatchObject([
    {
      id: 57,
      detail: [
        { id: 1, qty: 2, total: 2, price: 50, amount: 100, launchDate: '2027-03-01', isChange: true },
        { id: 2, qty: 7 },
        { skuId: 200, qty: 1, launchDate: dateText(new Date(), 'Y-m-d') },
      ],
    },
  ])
  await page.tap('送审')
  expect(page.sent('NewProductOrder/Send')).toMatchObject([{ id: 57, ouId: 3, moduleUrl: 'newProductOrder' }])
  page.close()
  await open('demandForecast/demandForecastDetail?id=57', {
    ...newOrder,
    'NewProductOrder/Get': { id: 57, status: 4, ouId: 3, orderType: 1 },
  })
  expect((page.find('反审核') as HTMLButtonElement).disabled).toBe(true)
})

test('a replenishment needs no launch dates, whoever opens it', async () => {
  const order = { ...(newOrder['NewProductOrder/Get'] as object), orderType: 2 }
  await open('demandForecast/demandForecastDetail?id=57&from=demandForecast', {
    ...newOrder,
    'NewProductOrder/Get': order,
  })
  await scan({ ...cap, qty: 1, saleDate: undefined })
  expect(page.text()).not.toContain('上市日期')
  await page.tap('保存')
  expect(page.sent('NewProductOrder/Update2')).toHaveLength(1)
})

const order = {
  id: 7,
  billCode: 'MD7',
  status: 0,
  ouId: 3,
  ouName: '示范零售',
  shopId: 11,
  shopName: '人民路店',
  buyOutId: 701,
  buyOutName: '春季',
  buyOutType: 1,
  stockId: 0,
  modifiedTime: 'a',
}
const line = { ...shirt, barcode: undefined, barCode: '6900001', id: 1, qty: 5, price: 40.1, amount: 200.5 }
const buyOut: Replies = {
  'BuyOutOrder/Get': { ...order, detail: [line] },
  'BuyOutOrder/Update': { id: 7 },
  'BuyOutManagementAppServer/GetBayOutProductById': { items: [{ productId: 9, buyOutPrice: 40.1 }] },
}

test('a buy-out order adds pieces that are scanned again, and refuses goods outside its scheme', async () => {
  await open('buyOutOrder/buyOutOrderDetail?id=7', buyOut)
  await scan({ ...shirt, qty: 3 }, { ...cap, qty: 1 })
  expect(storage.get('fastConfig')).toMatchObject({
    outOuId: 3,
    inOuId: '',
    ids: [9],
    notInIdsMessage: '商品不在买断方案内!',
  })
  expect(page.text()).toContain('商品不在买断方案内!')
  await page.tap('保存')
  expect(page.sent('BuyOutOrder/Update')).toMatchObject([
    { id: 7, buyOutId: 701, detail: [{ id: 1, qty: 8, price: 40.1, amount: 320.8, isChange: true }] },
  ])
  expect(page.sent('BuyOutOrder/Update')[0].detail).toHaveLength(1)
  await page.tap('送审')
  expect(page.sent('BuyOutOrder/Send')).toMatchObject([{ id: 7, ids: [7], ouId: 3 }])
})

test('scanned goods are added to the lines that a colleague has saved meanwhile', async () => {
  await open('buyOutOrder/buyOutOrderDetail?id=7', buyOut)
  await scan({ ...shirt, skuId: 101, qty: 3 })
  const colleagues = { ...order, modifiedBy: '王强', modifiedTime: 'b', detail: [{ ...line, qty: 6 }] }
  Object.assign(page.replies, {
    'BuyOutOrder/Get': colleagues,
    'BuyOutOrder/Update': ({ fields }: Sent) => (fields.modifiedTime === 'b' ? { id: 7 } : refused('单据已被王强修改')),
  })
  await page.tap('保存')
  await vi.waitFor(() => expect(page.sent('BuyOutOrder/Update')).toHaveLength(2))
  expect(page.sent('BuyOutOrder/Update')[1]).toMatchObject({
    detail: [
      { skuId: 100, qty: 6 },
      { skuId: 101, qty: 3, amount: 120.3 },
    ],
  })
})

test('typed and scanned quantities stay on an order from which a colleague has deleted a line', async () => {
  const detail = [{ ...line, id: 2, skuId: 102 }, line]
  await open('buyOutOrder/buyOutOrderDetail?id=7', { ...buyOut, 'BuyOutOrder/Get': { ...order, detail } })
  for (const more of document.querySelectorAll<HTMLElement>('[aria-label="增加"]')) more.click()
  await scan({ ...shirt, skuId: 101, qty: 3 })
  Object.assign(page.replies, {
    'BuyOutOrder/Get': { ...order, modifiedBy: '王强', modifiedTime: 'b', detail: [line] },
    'BuyOutOrder/Update': ({ fields }: Sent) => (fields.modifiedTime === 'b' ? { id: 7 } : refused('单据已被王强修改')),
  })
  await page.tap('保存')
  await vi.waitFor(() => expect(page.text()).toContain('您的修改还在'))
  await page.tap('确定', '保存')
  expect(page.sent('BuyOutOrder/Update').at(-1)).toMatchObject({
    detail: [
      { skuId: 100, qty: 6 },
      { skuId: 101, qty: 3 },
    ],
  })
})

test("goods that aren't on the order after a save that got no answer are kept, and saved again", async () => {
  await open('buyOutOrder/buyOutOrderDetail?id=7', buyOut)
  await scan({ ...shirt, skuId: 101, qty: 3 })
  page.replies['BuyOutOrder/Update'] = noConnection()
  await page.tap('保存')
  await vi.waitFor(() => expect(page.text()).toContain('没有保存'))
  page.replies['BuyOutOrder/Update'] = { id: 7 }
  await page.tap('保存')
  expect(page.sent('BuyOutOrder/Update').at(-1)).toMatchObject({
    detail: [
      { skuId: 100, qty: 5 },
      { skuId: 101, qty: 3 },
    ],
  })
})

test('changes made after a save that got no answer are saved on the order that it had created', async () => {
  const goods = [shirt, cap, { ...cap, skuId: 300, productName: '围巾' }]
  const launched = goods.map((one, index) => ({ ...one, saleDate: '2027-03-01T00:00:00Z', qty: index + 2 }))
  const address = 'demandForecast/demandForecastDetail?id=-1&from=demandForecast'
  await open(address, { ...newOrder, 'NewProductOrder/Create2': noConnection() }, storeUser)
  await scan(...launched)
  await page.tap('保存')
  await vi.waitFor(() => expect(page.text()).toContain('请先核对今天的单据'))
  await page.tap('确定')
  const [{ detail }] = page.sent('NewProductOrder/Create2') as { detail: object[] }[]
  document.querySelector<HTMLElement>('[aria-label="增加"]')!.click()
  Object.assign(page.replies, {
    'NewProductOrder/GetHorizontalDtl': detail.map((one, index) => ({ ...one, id: index + 1 })),
    [assumedCalls.newProductList]: { items: [{ id: 57, billCode: 'XP57', shopName: '人民路店', qty: 9 }] },
  })
  await page.tap('保存')
  await vi.waitFor(() => page.find('XP57'))
  await page.tap('XP57')
  await vi.waitFor(() => expect(page.text()).toContain('明细 10'))
  await page.tap('保存')
  expect(page.sent('NewProductOrder/Update2')).toMatchObject([
    {
      id: 57,
      detail: [
        { id: 1, qty: 3 },
        { id: 2, qty: 3 },
        { id: 3, qty: 4 },
      ],
    },
  ])
})

test("another scheme clears the warehouse, and goods can't be scanned before one is chosen", async () => {
  const schemes = [
    {
      id: 702,
      buyOutName: '外套',
      buyOutTypeid: 2,
      buyOutTypeName: '指定仓',
      payTypeid: 2,
      payTypeName: '月结',
      payRatio: 100,
    },
  ]
  await open('buyOutOrder/buyOutOrderDetail?id=7', {
    ...buyOut,
    'BuyOutOrder/Get': { ...order, stockId: 20, stockName: '中心仓', detail: [] },
    'BuyOutManagementAppServer/GetBuyOut': { items: schemes, totalCount: 1 },
    'BuyOutManagementAppServer/GetBayOutStockById': { items: [{ stockId: 25, stockCode: 'B', stockName: '外套仓' }] },
  })
  await page.tap('买断方案', '外套', '扫描')
  expect(page.text()).toContain('请选择发货仓库')
  expect(page.text()).not.toContain('中心仓')
  await page.tap('请选择')
  await vi.waitFor(() => page.find('外套仓'))
  await page.tap('外套仓')
  // Choosing the same scheme again keeps the warehouse that was chosen for it.
  await page.tap('买断方案', '外套')
  await scan({ ...shirt, qty: 1 })
  await page.tap('保存')
  expect(page.sent('BuyOutOrder/Update')).toMatchObject([
    { buyOutId: 702, buyOutType: 2, stockId: 25, stockName: '外套仓', paymentWay: 2, paymentRatio: 100 },
  ])
})

test("a proposal can't be raised above the suggested quantity, and is submitted with all its lines", async () => {
  const proposed = [
    { ...line, shopId: 11, billCode: 'BH1', qty: 4 },
    { ...line, skuId: 101, id: 2, shopId: 11, billCode: 'BH1', qty: 6 },
  ]
  const address = 'procurementOrder/procurementOrderDetail?id=3&shopId=11&from=%7B%22shopName%22%3A%22人民路店%22%7D'
  const replies = {
    'ReplenishOrder/Get': { id: 3, billCode: 'BH1' },
    'ReplenishOrder/GetByApp': proposed,
    'ReplenishOrder/UpdateByApp': null,
  }
  await open(address, replies)
  await page.tap('增加')
  expect(page.text()).toContain('修改数量不得超过系统建议量')
  await page.tap('减少', '提交')
  const sent = (id: number, qty: number, isChange: boolean) => ({ shopId: 11, billCode: 'BH1', id, qty, isChange })
  expect(page.requests.find(({ name }) => name === 'ReplenishOrder/UpdateByApp')?.body).toEqual([
    sent(1, 4, false),
    sent(2, 5, true),
  ])

  // Quantities typed before a reload are still to be submitted.
  await page.tap('减少')
  const left = storage.left()
  page.close()
  page = await openPage(`pages/inv/${address}`, { replies, storage: left })
  await page.tap('提交')
  expect(page.requests.find(({ name }) => name === 'ReplenishOrder/UpdateByApp')?.body).toEqual([
    sent(1, 4, false),
    sent(2, 5, true),
  ])
})

test('of two people who change the same quantity, the second sees what the first has submitted', async () => {
  const proposed = (qty: number, other: number) => [
    { ...line, shopId: 11, billCode: 'BH1', suggestQty: 9, qty },
    { ...line, skuId: 101, id: 2, shopId: 11, billCode: 'BH1', suggestQty: 9, qty: other },
  ]
  await open('procurementOrder/procurementOrderDetail?id=3&shopId=11', {
    'ReplenishOrder/Get': { id: 3, billCode: 'BH1' },
    'ReplenishOrder/GetByApp': proposed(6, 4),
    'ReplenishOrder/UpdateByApp': null,
  })
  await page.tap('减少')
  page.replies['ReplenishOrder/GetByApp'] = proposed(8, 9)
  await page.tap('提交')
  await vi.waitFor(() => expect(page.text()).toContain('您填写 3，现在是 9'))
  await page.tap('保留现在的')
  await vi.waitFor(() => expect(page.text()).toContain('6 → 8'))
  expect(page.sent('ReplenishOrder/UpdateByApp')).toEqual([])
  await page.tap('仍然提交')
  expect(page.requests.find(({ name }) => name === 'ReplenishOrder/UpdateByApp')?.body).toMatchObject([
    { id: 1, qty: 8, isChange: false },
    { id: 2, qty: 9, isChange: false },
  ])
})
