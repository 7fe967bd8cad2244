import { afterEach, expect, test, vi } from 'vitest'
import { openPage, plain, storeUser, type Replies } from '../../../../tests/support/openPage'
import { sale } from '@/pos/sale'
import { login, shop } from '../../../../tests/support/till'

let page: Awaited<ReturnType<typeof openPage>>
const open = async (rights: object, more: Replies = {}) => {
  const replies = {
    ...shop,
    'ModuleManagement/GetButtonPermission': { NormalSales: 1, ...rights },
    'SdSoldout/ClosingBusiness': true,
    'ShopManagement/GetAllForSelect': { items: [] },
    ...more,
  }
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    replies,
    storage: { posLogin: login, CurrentShop: { id: 11 } },
  })
}
afterEach(() => page.close())

test("the till's menu shows only what the user may do", async () => {
  await open({ BusinessHoursEnded: 1, shiftSwitching: 0, logTracker: 0 })
  await page.tap('更多')
  for (const name of ['打印设置', '小票号', '退换货', '交班', '挂单']) expect(page.text()).toContain(name)
  for (const name of ['切换班次', 'POS日志']) expect(page.text()).not.toContain(name)
  await page.tap('结束营业', '结束营业')
  expect(page.sent('SdSoldout/ClosingBusiness')).toMatchObject([{ ouId: 3, shopId: 11, counterId: 111 }])
})

test.each([
  ['a counter that takes guests’ orders', { id: 1 }, true],
  ['another one', null, false],
  ['another one, whose answer has no result', plain({ success: true }), false],
])('点餐中心 is in the menu only if the counter takes guests’ orders: %s', async (_counter, info, isOffered) => {
  await open({}, { 'SdQrFood/GetCounterFoodInfo': info })
  await vi.waitFor(() => expect(page.sent('SdQrFood/GetCounterFoodInfo')).not.toEqual([]))
  await page.settle()
  await page.tap('更多')
  expect(page.text().includes('点餐中心')).toBe(isOffered)
})

test('switching shifts signs in again, and clears the cart only after a question', async () => {
  await open({ shiftSwitching: 1 })
  await page.type('扫描或输入条码', '6901')
  await page.tap('查询')
  await vi.waitFor(() => expect(page.text()).toContain('共 1 件'))
  await page.tap('更多', '切换班次')
  expect(page.text()).toContain('切换班次将清空当前商品')
  expect(page.text()).not.toContain('挂单会保留')
  await page.tap('取消')
  expect(page.text()).toContain('共 1 件')
  // The goods of an order on hold aren't lost with the cart.
  Object.assign(sale, { sdPosCacheorder: { id: 5, billCode: 'GD5' } })
  await page.tap('更多', '切换班次')
  expect(page.text()).toContain('挂单会保留，新加的商品不会')
  await page.tap('取消')
  Object.assign(sale, { memberDetail: { cardCode: 'VIP7', coupons: [] } })
  await page.tap('更多', '切换班次')
  expect(page.text()).toContain('挂单会保留，新加的商品和会员卡不会')
  await page.tap('切换班次')
  expect(page.text()).toContain('开始收银')
})

test('a user who may only take returns can start one from the menu', async () => {
  await open({ NormalSales: 0, ReturnWithoutReceipt: 1 })
  await page.tap('更多')
  expect(page.text()).toContain('无单退换')
})
