import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { device } from '@/platform'
import { officeUser, openPage, storeUser, type Replies } from '#test/openPage'
// Imported here, before the first test starts its clock.
import './StockLedger.vue'

const CurrentShop = { id: 11, name: '人民路店', code: 'S11', stockId: 21, stockName: '人民路店仓' }
const row = {
  billCode: 'DB1',
  checkTime: '2027-01-19T04:00:00Z',
  barcode: '6901',
  productCode: 'P1',
  productName: '上衣',
  batchNo: 'B7',
  qty: 1000,
  sourceObjectName: '中心仓',
  balance: 1234.5,
  billTypeName: '调拨入库单',
}
const replies: Replies = {
  'InvAccountsChartManagement/Query': {
    pagedResultDtoList: { items: [row, { ...row, billCode: 'XS1', qty: -3 }], totalCount: 2 },
    beginBalance: { qty: 234.5 },
    endBalance: { qty: 1231.5 },
  },
  'StockManagement/GetAllForSelect': { items: [{ id: 20, stockName: '中心仓', stockCode: 'CK20' }], totalCount: 1 },
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async (user = officeUser) =>
  (page = await openPage('pages/Report/invAccountsChart/invAccountsChart', { user, storage: { CurrentShop }, replies }))
const asked = () => page.sent('InvAccountsChartManagement/Query')
beforeEach(() => void (device.isPad = false))
afterEach(() => page.close())

test('a store user sees the ledger of their own warehouse, with details of the goods on request', async () => {
  await open(storeUser)
  expect(asked()).toMatchObject([
    { RouteName: 'invAccountsChart', stockId: 21, filter: '0', isBatchNo: false, qty: 0, maxResultCount: 200 },
  ])
  expect(page.text()).toMatch(/1,231.5 .*234.5 调拨入库单 \+1,000 单号:DB1.*对象:中心仓.*1,234.5.* -3 /)
  expect(page.text()).not.toMatch(/P1|6901|总仓/)
  await page.tap('筛选', '条码', '显示', '确定')
  expect(asked().at(-1)).toMatchObject({ stockId: 21, filter: '2' })
  expect(page.text()).toMatch(/条码:6901 商品:P1 上衣/)
})

test('the office must choose a warehouse before the ledger loads, among those of the chosen tab', async () => {
  await open()
  expect([asked(), page.text()]).toEqual([[], expect.stringContaining('请选择仓库')])
  await page.tap('总仓', '选择仓库', '确定')
  expect(page.text()).toContain('仓库必选')
  await page.tap('仓库*')
  await vi.waitFor(() => page.find('中心仓'))
  await page.tap('中心仓', '确定')
  expect(page.sent('StockManagement/GetAllForSelect').at(-1)).toMatchObject({ stockTypeId: 0, OuIdList: [3] })
  expect(asked()).toMatchObject([{ stockId: 20 }])
})
