import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settings } from '@/api'
import { startScanInputs } from '@/scan'
import { openPage, plain, refused, storeUser, type Replies, type Sent } from '#test/openPage'
import { crowdOf, drawOf, levelsOf } from './promotions'
// Imported here, before the first test starts its clock.
import './GoodsQuery.vue'

test.each([
  [{ itemCode: 'PercentAmount', drawValue: 0.035 }, '3.50'],
  [{ itemCode: 'PercentAmount', drawValue: '' }, '0'],
  [{ itemCode: 'Fixed', drawValue: '5 元' }, '5.00'],
  [{ itemCode: 'Fixed' }, '0.00'],
])('a clerk gets the right commission for %j', (scheme, text) => expect(drawOf(scheme).text).toBe(text))

test('the target group and the levels of a promotion are read, unless their text is unreadable', () => {
  expect(['金卡会员', '全部', '', undefined].map((applyCrowd) => crowdOf({ applyCrowd }))).toEqual([
    'members',
    'everybody',
    undefined,
    undefined,
  ])
  expect(
    ['[{"name":"满2件","off":8}]', '{broken', undefined].map((discountAmount) => levelsOf({ discountAmount })),
  ).toEqual([['满2件 8'], [], []])
})

startScanInputs()
const answer = (data: unknown) => plain({ code: 200, message: '', data })
const goods = { skuId: 7, productCode: 'P1', skcName: '上衣', skcCode: '6901', specifications: '白 / L' }
const replies: Replies = {
  'StockManagement/GetAllForSelect': {
    items: [
      { id: 20, stockName: '仓' },
      { id: 21, stockName: '仓' },
    ],
  },
  'ShopManagement/GetAllShops': {
    items: [
      { id: 11, shopName: '人民路店' },
      { id: 12, shopName: '解放路店' },
    ],
  },
  'query/productQuery': answer({ list: [goods], total: 1 }),
  'inStockQuery/stockQueryNew': answer({
    stock: [{ stockName: '中心仓', qty: 5, availableQty: 4, occupyQty: 1, transitQty: 0 }],
  }),
  'inStockQuery/promotionQuery': ({ fields }: Sent) =>
    answer([{ activityName: `促销${String(fields.activityType)}`, activityCode: `HD${String(fields.activityType)}` }]),
  'product-filter/match-tactics': answer([
    { tacticName: '旧方案', tacticCode: 'A', checkTime: '2026-01-01' },
    { tacticName: '新方案', tacticCode: 'B', checkTime: '2026-09-01' },
  ]),
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async (query = '', more: Replies = {}) =>
  (page = await openPage(`pages/Report/inventoryCheck/inventoryCheck${query}`, { replies: { ...replies, ...more } }))
async function ask(text: string) {
  await page.type('商品名称、编码或条码', text)
  await page.tap('搜索')
}
beforeEach(() => void (settings.chainGateway = 'https://chain.test'))
afterEach(() => page?.close())

test('a goods query covers all warehouses of the same name, and each tab loads when it is opened', async () => {
  await open()
  await ask('上衣')
  await page.tap('上衣 白 / L')
  expect(page.sent('inStockQuery/stockQueryNew')).toEqual([
    { ouId: 3, StockIds: [20, 21], skuId: [7], QueryType: 'stockDetail', Size: 1000, Page: 1, isCalculate: false },
  ])
  expect([page.text(), page.sent('inStockQuery/promotionQuery')]).toEqual([expect.stringMatching(/中心仓 4 5 1 0/), []])
  await page.tap('促销')
  expect(page.text()).toMatch(/促销1.*促销2.*促销3/)
  await page.tap('佣金')
  expect(page.sent('product-filter/match-tactics')).toEqual([{ productCode: 'P1', ouId: 3, shopIds: [11] }])
  expect(page.text()).toMatch(/新方案.*旧方案/)
})

test("a goods query begins with all warehouses of the organisation, and with the user's own shop", async () => {
  const warehouses = Array.from({ length: 180 }, (_, id) => ({ id: id + 20, stockName: '仓' }))
  page = await openPage('pages/Report/inventoryCheck/inventoryCheck', {
    user: storeUser,
    storage: { CurrentShop: { id: 12, name: '解放路店' } },
    replies: {
      ...replies,
      'StockManagement/GetAllForSelect': ({ fields: { SkipCount } }: Sent) => ({
        items: warehouses.slice(Number(SkipCount), Number(SkipCount) + 100),
        totalCount: 180,
      }),
    },
  })
  await ask('上衣')
  await page.tap('上衣 白 / L', '佣金')
  expect(page.sent('inStockQuery/stockQueryNew')[0].StockIds).toHaveLength(180)
  expect(page.sent('product-filter/match-tactics')).toMatchObject([{ shopIds: [12] }])
})

test('the next scanned code is searched for at once, and a late answer to an older one is dropped', async () => {
  let answerFirst = (_found: unknown) => {}
  const other = { ...goods, skuId: 8, skcName: '长裤' }
  await open('', {
    'query/productQuery': ({ fields }: Sent) =>
      fields.productQuery === '6901'
        ? new Promise((resolve) => (answerFirst = resolve))
        : answer({ list: [other], total: 1 }),
  })
  for (const code of ['6901', '6902']) window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code } }))
  await vi.waitFor(() => page.find('长裤 白 / L'))
  answerFirst(answer({ list: [goods], total: 1 }))
  await page.settle()
  expect(page.text()).not.toContain('上衣')
})

test("a search loads the warehouses again if they couldn't be loaded before", async () => {
  await open('', { 'StockManagement/GetAllForSelect': refused('仓库服务正忙') })
  await ask('上衣')
  expect([page.text(), page.sent('query/productQuery')]).toEqual([expect.stringContaining('仓库服务正忙'), []])
  page.replies['StockManagement/GetAllForSelect'] = { items: [{ id: 20, stockName: '中心仓' }] }
  await ask('上衣')
  expect(page.text()).toContain('上衣 白 / L')
  expect(page.sent('ShopManagement/GetAllShops')).toHaveLength(1)
})

test('a goods query needs a warehouse and a search text, and shows a salesman only the stock', async () => {
  await open('?type=salesMan', { 'StockManagement/GetAllForSelect': { items: [] } })
  await ask('')
  expect(page.text()).toContain('请选择至少一个仓库')
  page.close()
  await open('?type=salesMan', { 'inStockQuery/stockQueryNewSalesman': answer({ stock: [] }) })
  await ask('')
  expect(page.text()).toContain('请输入搜索内容')
  await ask('上衣')
  await page.tap('上衣 白 / L')
  expect([page.sent('inStockQuery/stockQueryNewSalesman').length, page.text().includes('促销')]).toEqual([1, false])
})
