import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { device } from '@/platform'
import { state } from '@/store'
import { noConnection, officeUser, openPage, storeUser, type Replies } from '#test/openPage'

const query = 'InvStockcountManagement/QueryData'
const order = {
  id: 57,
  billCode: 'PD 57',
  firstCheckStatus: 0,
  firstQty: 12345,
  stockName: '人民路店仓',
  firstCounter: '李敏',
}
const CurrentShop = { id: 11, name: '人民路店', code: 'S11', stockId: 21, stockName: '人民路店仓' }
const usual: Replies = {
  'ModuleManagement/GetButtonPermission': { Create: true },
  'BasParaConfig/GetParasByCodes': [],
  'HubInvPhysicalManagement/ValidationMonthBalanc': true,
  [query]: { items: [order], totalCount: 1 },
}
const route = 'pages/inv/stocktakingOrder/stocktakingOrderList'
let page: Awaited<ReturnType<typeof openPage>>
const open = async (address = '', user = officeUser, replies: Replies = {}) =>
  (page = await openPage(`${route}${address}`, { user, storage: { CurrentShop }, replies: { ...usual, ...replies } }))
const last = () => page.sent(query).at(-1)

beforeEach(() => void (device.isPad = false))
afterEach(() => {
  page.close()
  vi.useRealTimers()
  state.downLoadTaskCache.status = 0
})

test("a store user's list of counts by zones shows only the own warehouse, even after a reset", async () => {
  await open('?type=2', storeUser)
  expect(last()).toMatchObject({ StockId: [21], Status: [0, 1, 2, 3], zoning: true, SkipCount: 0 })
  await page.tap('筛选', '重置', '确定', '已作废')
  expect(last()).toMatchObject({ StockId: [21], Status: [5], zoning: true })
  await page.stack.open('pages/scanTest/scanTest')
  const before = page.sent(query).length
  await page.stack.back()
  await page.settle()
  expect(page.sent(query)).toHaveLength(before + 1)
})

test("the list keeps its counts past midnight without a network, but can't create a new one", async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 31, 23, 50) })
  await open()
  vi.setSystemTime(new Date(2027, 0, 1, 0, 20))
  page.replies[query] = noConnection()
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  page.stack.clear()
  await page.stack.open(route)
  await page.settle()
  expect(page.text()).toContain('PD 57')
  page.find('网络没有响应，只显示本机已有的盘点单')
  await page.tap('新增')
  expect(page.text()).toContain('网络连接异常, 无法新增!')
  vi.spyOn(console, 'error').mockReturnValue()
  await page.tap('PD 57')
  expect(page.stack.top?.address).toContain('?id=57&billCode=PD%2057&type=1')
})

test('no order is begun while data is being downloaded', async () => {
  await open()
  state.downLoadTaskCache.status = 1
  await page.tap('新增')
  expect(page.text()).toContain('当前正在同步数据，无法操作盘点数据')
  expect(page.sent('HubInvPhysicalManagement/ValidationMonthBalanc')).toHaveLength(0)
})
