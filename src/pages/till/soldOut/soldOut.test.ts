import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { device, events } from '@/platform'
import { updateToday } from '@/store'
import { openPage, refused, storeUser, type Replies, type Sent } from '#test/openPage'
import { login, shop } from '#test/till'
import { quantityFault } from './dayRecord'
// Loaded before the first test's time limit starts.
import './SoldOutPage.vue'

const line = (skuId: number, productName: string, qty: number) => ({
  skuId,
  productId: skuId,
  productName,
  qty,
  retailPrice: 0.7,
  amount: 0,
  soldoutType: 1,
})
const replies: Replies = {
  ...shop,
  'ModuleManagement/GetButtonPermission': { NormalSales: 1, estimateClarifyPage: 1 },
  'SdSoldout/GetShopSoldoutInfo': { id: 7, status: 0, qty: 3, amount: 9 },
  'SdSoldout/GetShopInvProductQty': 40,
  'SdSoldout/GetProductList': ({ fields }: Sent) => ({
    items: fields.recordId === 6 ? [line(3, '汤圆', 4)] : [line(1, '蛋糕', 3), line(2, '红茶', 0)],
  }),
  'SdSoldout/GetList': {
    items: [
      { id: 7, createdTime: '2026-12-23T01:00:00Z' },
      { id: 6, createdTime: '2026-12-22T01:00:00Z' },
    ],
    totalCount: 2,
  },
  'SdSoldout/Create': true,
  'SdSoldout/BatchDeletdedProduct': true,
  'SdSoldout/UpdateSoldoutStatus': true,
}
const counter = { ouId: 3, shopId: 11, counterId: 111 }
let page: Awaited<ReturnType<typeof openPage>>
beforeEach(() => void (device.isPad = false))
afterEach(() => {
  page?.close()
  device.isPad = true
})
async function open(more: Replies = {}) {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    replies: { ...replies, ...more },
    storage: { posLogin: login },
  })
  await page.tap('更多', '沽清')
}
const shows = (text: string) => vi.waitFor(() => expect(page.text()).toContain(text))

test.each([
  ['0', true],
  ['7', true],
  ['120', true],
  ['', false],
  ['00', false],
  ['01', false],
  ['-1', false],
  ['1.5', false],
])('"%s" is a valid quantity for sold-out goods: %s', (qty, isGood) => expect(!quantityFault(qty)).toBe(isGood))

test('all ticked goods get the quantity that is typed, and stay ticked if saving is refused', async () => {
  await open({ 'SdSoldout/Create': refused('收银台已结束营业') })
  await shows('蛋糕')
  await page.tap('蛋糕', '红茶', '批量修改 (2)')
  expect(page.text()).toContain('1 号收银台：0 表示已售完')
  await page.type('沽清库存', '3')
  await page.tap('保存')
  await shows('收银台已结束营业')
  page.replies['SdSoldout/Create'] = true
  await page.tap('保存')
  expect(page.sent('SdSoldout/Create').at(-1)).toEqual({
    ...counter,
    soldoutTime: expect.any(String),
    dtls: [1, 2].map((skuId) => ({
      recordId: 0,
      skuId,
      productId: skuId,
      qty: '3',
      retailPrice: 0.7,
      amount: 2.1,
      soldoutType: 1,
    })),
  })
  await page.tap('红茶', '删除')
  expect(page.text()).toContain('删除后照常销售')
  await page.tap('删除 (1)')
  expect(page.sent('SdSoldout/BatchDeletdedProduct')).toEqual([{ recordId: 7, skuIds: [2] }])
})

test("the day's sold-out list is confirmed once, and the till knows at once what has run out", async () => {
  await open()
  await shows('蛋糕')
  const before = page.sent('SdPosConfig/GetPosSaleOpenPara').length
  page.replies['SdSoldout/GetShopSoldoutInfo'] = { id: 7, status: 1 }
  await page.tap('沽清')
  expect(page.text()).toContain('每天只能做一次沽清')
  await page.tap('沽清')
  expect(page.sent('SdSoldout/UpdateSoldoutStatus')).toEqual([{ id: '7' }])
  await shows('当前收银台今天已沽清')
  expect(page.text()).not.toContain('蛋糕')
  expect(page.sent('SdPosConfig/GetPosSaleOpenPara').length).toBeGreaterThan(before)
})

test('a search that finds no sold-out goods offers to add them, and not to confirm the list', async () => {
  await open({ 'SdSoldout/GetProductList': { items: [] } })
  const main = () => [...document.querySelectorAll('.btn.main')].at(-1)?.textContent
  await vi.waitFor(() => expect(main()).toBe('沽清'))
  await page.type('商品名称', '可颂')
  await page.tap('搜索')
  await shows('没有找到')
  expect(main()).toBe('今日沽清商品')
  // Once the goods are on the list, nothing is missing any more.
  page.replies['SdSoldout/GetProductList'] = { items: [line(4, '可颂', 0)] }
  events.emit('soldOutChanged')
  await shows('已售完')
  expect(main()).toBe('沽清')
})

test("the sold-out page shows the new day's list after staying open overnight", async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-05-01T22:00') })
  await open({ 'SdSoldout/GetShopSoldoutInfo': { id: 7, status: 1 } })
  await shows('当前收银台今天已沽清')
  page.replies['SdSoldout/GetShopSoldoutInfo'] = { id: 8, status: 0, qty: 3, amount: 9 }
  vi.setSystemTime(new Date('2026-05-02T08:00'))
  updateToday()
  vi.useRealTimers()
  await shows('蛋糕')
  expect(page.sent('SdSoldout/GetProductList').at(-1)).toMatchObject({ recordId: 8 })
  updateToday()
})

test("goods that ran out on an earlier day can be put on today's sold-out list", async () => {
  await open()
  await shows('蛋糕')
  await page.tap('更多', '历史沽清商品')
  await shows('汤圆')
  await page.tap('汤圆', '今天也沽清 (1)', '保存')
  expect(page.sent('SdSoldout/Create')).toMatchObject([{ dtls: [{ skuId: 3, qty: '4' }] }])
})
