import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { noConnection, officeUser, openPage, storeUser, type Replies } from '#test/openPage'
import './DailyDetails.vue'
import './DailyPage.vue'

const [theatres, provinces, products, skus] = [
  'GetBiReportData',
  'GetBiReportDataDtl',
  'GetProductList',
  'GetSkuList',
].map((method) => `BiReportDay/${method}`)
const province = { areaParentId: 1, opAreaId: 11, opAreaName: '浙江省', payamount: 900, associateRateRadio: 0.256 }
const goods = { productCode: 'QH1', productName: '上衣', qty: 2, retailAmount: 300 }
const replies: Replies = {
  [theatres]: [{ opAreaId: 1, opAreaName: '华东战区', isOpareaShop: true, amount: 1500 }],
  [provinces]: [province],
  'BiReportDay/GetUpdateDateTime': null,
  'BiReportDay/GetShopAndAreaName': { areaParentName: '华东战区', opAreaName: '浙江省' },
  [products]: { items: [goods], totalCount: 1 },
  [skus]: { items: [{ ...goods, dtlSpecvalueNames: [{ specCode: 'Size', specValue: 'XL' }] }], totalCount: 1 },
}
const local = (date: number, isEnd = false) =>
  new Date(2027, 0, date, ...(isEnd ? [23, 59, 59] : [0, 0, 0])).toISOString()
let page: Awaited<ReturnType<typeof openPage>>
const open = async (user = officeUser) =>
  (page = await openPage('pages/Report/biReportDay/biReportDayList', {
    user,
    storage: { CurrentShop: { id: 11, name: '人民路店', code: 'S11' } },
    replies,
  }))

beforeEach(() => void vi.setSystemTime('2027-01-20T12:00:00Z'))
afterEach(() => {
  page.close()
  vi.useRealTimers()
})

test('the daily report leads from a theatre to a province and the sizes sold there on the same day', async () => {
  await open()
  await page.tap('昨日', '华东战区')
  expect(page.sent(provinces).at(-1)).toMatchObject({
    ouIds: [3],
    routeName: 'biReportDay',
    customerId: 0,
    areaParentId: 1,
    isOpareaShop: true,
    opAreaId: 0,
    startTime: local(19),
    endTime: local(19, true),
  })
  expect(page.text()).toContain('25.60%')
  await page.tap('浙江省', 'SKU')
  const asked = {
    ouIds: [3],
    areaParentId: 1,
    opAreaId: 11,
    isOpareaShop: true,
    customerIds: [],
    startTime: local(19),
    endTime: local(19, true),
  }
  expect(page.sent(provinces).at(-1)).toMatchObject(asked)
  expect(page.sent(skus).at(-1)).toMatchObject({ ...asked, SkipCount: 0, MaxResultCount: 10 })
  expect(page.text()).toContain('XL')
})

test("the daily report's search keeps the shown period, and choosing a period clears the search", async () => {
  await open()
  await page.tap('本月', '筛选')
  await page.type('战区总经理', '王')
  await page.tap('业务地区')
  expect(page.text()).toContain('请选择战区')
  await page.tap('确定')
  expect(page.sent(theatres).at(-1)).toMatchObject({
    theaterGeneralManager: '王',
    startTime: local(1),
    endTime: local(31, true),
  })
  await page.tap('昨日')
  expect(page.sent(theatres).at(-1)).toMatchObject({ theaterGeneralManager: '', startTime: local(19) })
})

test("a store user's daily report begins with the store, and a search for goods keeps its figures", async () => {
  await open(storeUser)
  expect(page.sent(theatres)).toEqual([])
  expect(page.text()).toMatch(/人民路店.*华东战区 · 浙江省/)
  await page.tap('搜索商品')
  await page.type('商品编码', 'QH1')
  await page.tap('确定')
  expect(page.sent(products)).toMatchObject([
    { shopId: 11, productCode: '' },
    { shopId: 11, productCode: 'QH1' },
  ])
  expect(page.sent(provinces)).toMatchObject([{ shopId: 11, startTime: local(20) }])
})

test('after a failed morning one tap loads the figures and the goods below them', async () => {
  page = await openPage('pages/Report/biReportDay/biReportDayList', {
    user: storeUser,
    storage: { CurrentShop: { id: 11, name: '人民路店', code: 'S11' } },
    replies: { ...replies, [provinces]: noConnection, [products]: noConnection },
  })
  page.replies[provinces] = [province]
  page.replies[products] = { items: [goods], totalCount: 1 }
  await page.tap('加载失败，点此重试')
  expect(page.text()).toMatch(/900.00.*QH1/)
})
