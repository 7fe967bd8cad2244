import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { officeUser, openPage, storeUser, type Replies } from '#test/openPage'
// Imported here, before the first test starts its clock.
import './StockInquiry.vue'

const service = 'InventoryOccupyReportManagement'
const stockRow = (categorName: string, qty: number, invratio: number) => ({
  categorName,
  productName: categorName,
  qty,
  invCostAmount: qty * 50,
  invratio,
})
const replies: Replies = {
  [`${service}/CategoryInv`]: {
    items: [
      { shopId: 11, shopName: '人民路店', stockId: 21, productDto: [stockRow('上衣', 7, 1), stockRow('', 7, -1)] },
    ],
  },
  [`${service}/CategoryInvProduct`]: {
    items: [stockRow('裤装', 3, 0.3), stockRow('上衣', 7, 0.7), stockRow('', 10, -1)],
  },
  [`${service}/BarInvProduct`]: { items: [stockRow('', 10, -1)] },
  'SaleFollowBI/GetShopDetails': { shopId: 11, customerId: 511 },
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async (user = officeUser) =>
  (page = await openPage('pages/Report/storeInventoryInquiry/storeInventoryInquiry', {
    user,
    storage: { CurrentShop: { id: 11, name: '人民路店', code: 'S11', stockId: 21 } },
    replies,
  }))
const sent = (method: string) => page.sent(`${service}/${method}`)
beforeEach(() => void vi.setSystemTime('2027-01-20T12:00:00Z'))
afterEach(() => {
  page.close()
  vi.useRealTimers()
})

test('a store user sees the stock of their own shop, without a total of several shops', async () => {
  await open(storeUser)
  expect([sent('CategoryInv'), sent('CategoryInvProduct')]).toMatchObject([
    [{ shopIds: [11], customerIds: [511], type: 1, categoryId: -1 }],
    [],
  ])
})

test('a user without the right to see costs sees no cost, rather than a cost of 0', async () => {
  await open()
  expect(page.text()).toContain('库存成本 500.00')
  const { invCostAmount: _cost, ...sum } = stockRow('', 10, -1)
  page.replies[`${service}/CategoryInvProduct`] = { items: [sum] }
  await page.tap('按类目')
  expect(page.text()).not.toContain('库存成本 ')
})

test('the colour filter offers the colours that goods can have, and sends their codes', async () => {
  await open()
  Object.assign(page.replies, {
    'SpecManagement/GetSpecTree': [{ children: [{ id: 7, specCode: 'Color', specName: '颜色' }] }],
    'SpecValueManagement/GetProductSpecValue': {
      items: [{ id: 301, specValueCode: '01', specValueName: '黑' }],
      totalCount: 1,
    },
  })
  await page.tap('筛选', '颜色')
  expect(page.sent('SpecValueManagement/GetProductSpecValue')).toMatchObject([{ SpecId: '7' }])
  await page.tap('黑', '确定', '确定')
  expect(sent('CategoryInv').at(-1)).toMatchObject({ colorIds: ['01'] })
})

test('two products with the same name have separate rows, and both count in the total', async () => {
  await open(storeUser)
  page.replies[`${service}/CategoryInv`] = {
    items: [
      {
        shopId: 11,
        shopName: '人民路店',
        stockId: 21,
        productDto: [stockRow('上衣', 7, 0.7), stockRow('上衣', 3, 0.3), stockRow('', 10, -1)],
      },
    ],
  }
  await page.tap('按商品')
  expect(page.text()).toMatch(/上衣 7 350.00 上衣 3 150.00 合计 10 500.00/)
})

test('a shop with two warehouses has a block for each, with its own goods', async () => {
  const block = (stockId: number, stockName: string, qty: number) => ({
    shopId: 11,
    shopName: '人民路店',
    stockId,
    stockName,
    productDto: [stockRow(`${stockName}的货`, qty, 1), stockRow('', qty, -1)],
  })
  await open()
  page.replies[`${service}/CategoryInv`] = { items: [block(21, '前仓', 120), block(22, '后仓', 8)] }
  await page.tap('按商品')
  expect(page.text()).toMatch(/人民路店 · 前仓 120 .*前仓的货.*人民路店 · 后仓 8/)
  await page.tap('人民路店 · 前仓', '人民路店 · 前仓')
  expect(page.text()).toContain('前仓的货')
})

test('the shop stock keeps its search filters when it is counted by barcode', async () => {
  await open()
  expect(page.text()).toMatch(/库存数量 10 库存成本 500.00 .*上衣 7 350.00 70.00% 裤装 3/)
  await page.tap('筛选', '停用')
  await page.type('商品名称或编码', '上衣')
  await page.tap('昨日', '确定')
  const searched = {
    productNameOrCode: '上衣',
    shopStatus: 0,
    queryEndTime: new Date(2027, 0, 19, 23, 59, 59).toISOString(),
  }
  expect(sent('CategoryInv').at(-1)).toMatchObject({ type: 1, ...searched })
  page.find('店铺状态 停用')
  await page.tap('按条码')
  expect(sent('CategoryInv').at(-1)).toMatchObject({ type: 3, barCode: '', categoryId: 0, ...searched })
  expect(sent('BarInvProduct')).toMatchObject([{ type: 3, ...searched }])
})

test('a store user searches only the own stock, and a barcode filter applies only to single sizes', async () => {
  await open(storeUser)
  await page.tap('筛选')
  expect(page.text()).not.toMatch(/战区|客户|店铺状态/)
  await page.type('条码', '6901')
  await page.tap('确定')
  expect(sent('CategoryInv').at(-1)).toMatchObject({ type: 3, barCode: '6901', shopIds: [11] })
  await page.tap('按类目')
  expect(document.body.textContent).not.toContain('6901')
})

test.each([
  ['on its side', 'base/landscapescreen', 3],
  ['upright', 'storeInventoryInquiry', 1],
])('%s the shop stock is filtered by the parameters in its address', async (_way, address, type) => {
  const params = { ouIds: [31], zoneManager: '林建国', provinceList: [11], shopStatus: 0, colorIds: ['01'] }
  page = await openPage('pages/BI/screen/screen', { replies })
  const record = encodeURIComponent(JSON.stringify({ data: [], params }))
  await page.stack.open(`pages/Report/storeInventoryInquiry/${address}?params=${record}`)
  await page.settle()
  expect(sent('CategoryInv')).toMatchObject([{ type, ...params }])
})
