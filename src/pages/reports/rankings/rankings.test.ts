import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { customerUser, officeUser, openPage, refused, storeUser, type Replies, type Sent } from '#test/openPage'
import './OfflinePage.vue'
import './RankingPage.vue'

const byArea = 'BossExclusivePlateManagement/SearchSalesTargetDetailsByOp'
const byShop = 'BossExclusivePlateManagement/SearchSalesTargetDetails'
const figures = {
  payamount: 1234.5,
  billCount: 10,
  customerUnitPrice: 123.45,
  qty: 12,
  unitPriceOfParts: 100,
  saleTarget: 2000,
  completionRate: 61.73,
}
const area = (opAdreaId: number, opAdreaName: string, last: boolean) => ({ ...figures, opAdreaId, opAdreaName, last })
const replies: Replies = {
  [byArea]: ({ fields }: Sent) =>
    fields.opAreaId
      ? { items: [area(11, '浙江省', true)], totalCount: 1 }
      : { items: [area(1, '华东战区', false)], totalCount: 1 },
  [byShop]: { items: [{ ...figures, shopId: 102, shopName: '武林店' }], totalCount: 1 },
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async (route: string, more: Replies = {}, user = officeUser, storage = {}) =>
  (page = await openPage(route, { user, storage, replies: { ...replies, ...more } }))
const bounds = (first: Date, last: Date) => ({
  dateTimeStart: first.toISOString(),
  dateTimeEnd: new Date(last.getTime() + 86_399_000).toISOString(),
})

beforeEach(() => void vi.setSystemTime('2027-01-20T12:00:00Z'))
afterEach(() => {
  page.close()
  vi.useRealTimers()
})

test('the sales ranking leads from areas to their shops, and back keeps the period that was chosen', async () => {
  await open('pages/BI/screen/screen')
  await page.stack.open('pages/BI/businessRanking/businessRanking?ouIds=[31]&ouName=A%26B&topIndex=2')
  await page.settle()
  const asked = { ouIds: [31], skipCount: 0, maxResultCount: 25, route: 'BI_TheaterRanking' }
  expect(page.sent(byArea)).toEqual([
    { ...asked, ...bounds(new Date(2027, 0, 1), new Date(2027, 0, 31)), opAreaId: '' },
  ])
  expect(page.text()).toMatch(/A&B.*1 华东战区 达成 61.73% 1,234.50 10 123.45 12 100.00 2,000.00 61.73%/)
  await page.tap('华东战区', '上月')
  const lastMonth = bounds(new Date(2026, 11, 1), new Date(2026, 11, 31))
  expect(page.sent(byArea).at(-1)).toEqual({ ...asked, ...lastMonth, opAreaId: 1 })
  await page.tap('浙江省')
  expect(page.sent(byShop)).toEqual([{ ...asked, ...lastMonth, route: 'BI_StoreRanking', opAreaId: 11 }])
  expect(page.text()).toContain('浙江省——店铺排行')
  await page.tap('返回', '返回')
  expect(page.sent(byArea).at(-1)).toEqual({ ...asked, ...lastMonth, opAreaId: '' })
  expect(page.stack.top?.route).toBe('pages/BI/businessRanking/businessRanking')
})

test("a level of the ranking that can't be loaded is left again, and the reason is shown", async () => {
  await open('pages/BI/businessRanking/businessRanking', {
    [byArea]: ({ fields }: Sent) =>
      fields.opAreaId ? refused('您不能查看该组织') : { items: [area(1, '华东战区', false)], totalCount: 1 },
  })
  await page.tap('华东战区')
  await page.settle()
  expect(document.body.textContent).toMatch(/业务地区排行.*华东战区.*您不能查看该组织/)
  expect(page.text()).not.toContain('——')
})

test("the ranking of an area's shops begins with today, and shows a customer only their own shops", async () => {
  const method = 'BossFlagshipManagement/SearchFlagShipTopAreaShopSale'
  const row = {
    storeId: 102,
    storeName: '武林店',
    storeSaleAmount: 5,
    topAreaStoreYuanScore: 12.5,
    topAreaStoreSameScore: null,
    topAreaStoreScore: '30%',
  }
  await open(
    'pages/BI/seRetailOfflineDetail/seRetailOfflineDetail?ouName=A-B&ouId=3&areaId=11',
    { [method]: { storeList: { items: [row], totalCount: 1 } } },
    customerUser,
    { ContactDetail: { id: 502, contactCode: 'K', contactName: 'K' } },
  )
  const today = bounds(new Date(2027, 0, 20), new Date(2027, 0, 20))
  expect(page.sent(method)).toEqual([
    {
      route: 'seRetail',
      isSaleAmount: true,
      ouAreas: [{ ouId: 3, areaId: 11 }],
      ...today,
      skipCount: 0,
      maxResultCount: 25,
      customerSupplierId: 502,
    },
  ])
  expect(page.text()).toMatch(/武林店 5.00 .*12.5% - 30%/)
  await page.tap('表格设置', '隐藏 同比', '确定', '卡片', '展开')
  expect(page.text()).toMatch(/1 武林店 5.00.*环比 12.5%/)
  await page.tap('表格')
  expect(page.text()).toMatch(/环比 连带率/)
})

test.each([
  ['an office user', officeUser, '示范零售'],
  ['a store user', storeUser, '人民路店'],
  ['a customer’s user', customerUser, '晨光二店'],
])('%s sees whose figures the ranking shows', async (_who, user, name) => {
  await open('pages/BI/clerk/clerk?ouName=示范零售&ouIds=[3]', {}, user, {
    CurrentShop: { id: 11, name: '人民路店', code: 'S11' },
    ContactDetail: { id: 502, contactCode: 'KH502', contactName: '晨光二店' },
  })
  expect(document.querySelector('.report-whose')!.textContent).toBe(name)
})

test('rising and falling shops are requested separately, and a future month changes nothing', async () => {
  const shop = { storeId: 102, storeName: '武林店', rankDesc: '下降3名', storeSaleAmount: 1234.5 }
  const [areas, shops] = ['SearchFlagShipTopChange', 'SearchFlagShipTopShopRankPage'].map(
    (method) => `BossFlagshipManagement/${method}`,
  )
  const row = {
    areaId: 11,
    areaName: '浙江省',
    ouId: 3,
    ouName: 'A',
    saleAmount: 5,
    successQty: 1,
    successScore: 50,
    failQty: 1,
    failScore: 50,
    saleSuccessScore: 80,
    storeItems: { items: [], totalCount: 0 },
  }
  await open('pages/BI/seRetailOffline/seRetailOffline?ouIds=[31]', {
    'BossFlagshipManagement/SearchFlagShipPosSale': {
      items: [
        { dataSourceType: 1, saleAmount: 7 },
        { dataSourceType: 2, saleAmount: 9, complateScore: 150 },
      ],
    },
    'BossFlagshipManagement/SearchFlagShipTopSale': { areaList: { items: [], totalCount: 0 } },
    [areas]: ({ fields }: Sent) =>
      fields.month === 2 ? refused('该月份还没有开始') : { changes: { items: [row], totalCount: 1 } },
    [shops]: { storeItems: { items: [shop], totalCount: 1 } },
    'BossFlagshipManagement/SearchFlagShipTopAreaShopSale': { storeList: { items: [], totalCount: 0 } },
  })
  for (const text of ['9.00元', '完成度 150%']) expect(document.body.textContent).toContain(text)
  await page.tap('排名变化')
  const asked = { year: 2027, month: 1, ouIds: [31], route: 'seRetail', skipCount: 0, maxResultCount: 10 }
  expect([page.sent(areas), page.sent(shops), page.text().includes('暂无数据')]).toEqual([
    [{ ...asked, topType: 2, isOrderSale: true, areaId: 0 }],
    [],
    true,
  ])
  await page.tap('排名下降')
  expect(page.sent(shops)).toEqual([{ ...asked, topType: 3, areaId: 11 }])
  await page.tap('自定义', '2月')
  await page.settle()
  expect(document.body.textContent).toMatch(/浙江省.*该月份还没有开始/)
  // The shops of the area are requested for the same month.
  await page.tap('浙江省')
  expect(page.sent('BossFlagshipManagement/SearchFlagShipTopAreaShopSale')).toMatchObject([
    bounds(new Date(2027, 0, 1), new Date(2027, 0, 31)),
  ])
})

test("the goods ranking opens a product's areas and shops for the same period and organisations", async () => {
  const [goods, areas, shops] = [
    'ProductSalesRanking',
    'ProductSalesRankingDetails',
    'ProductSalesRankingDetailsByOpArea',
  ].map((method) => `BossExclusivePlateManagement/${method}`)
  const coat = {
    productId: 1011,
    productCode: 'YM1011',
    productName: '大衣',
    payamount: 12.5,
    qty: 1,
    invQty: 0,
    inventorySalesRatio: null,
    turnoverRate: 2.5,
  }
  await open('pages/BI/productRanking/productRanking?ouIds=[31,32]&ouName=A&topIndex=3&dateTimeStart=x', {
    [goods]: { items: [coat], totalCount: 1 },
    [areas]: ({ fields }: Sent) => ({
      items: [
        fields.opAreaId
          ? { ...coat, opAreaId: 22, opAreaName: '福建省', last: true }
          : { ...coat, opAreaId: 2, opAreaName: '华南战区', last: false },
      ],
      totalCount: 1,
    }),
    [shops]: { items: [{ ...coat, shopId: 102, shopName: '武林店' }], totalCount: 1 },
    'RptApi/GetAll': { data: [] },
    'ProductManagement/Get': {},
    'ProductSpecManagement/GetAllSpec': [],
    'ProductPropertyManagement/GetProductPropertyList': [],
  })
  const asked = {
    ouIds: [31, 32],
    ...bounds(new Date(2026, 11, 1), new Date(2026, 11, 31)),
    skipCount: 0,
    maxResultCount: 25,
    route: 'BI_ProductRanking',
  }
  expect(page.sent(goods)).toEqual([{ ...asked, isTop: false }])
  await page.tap('店铺排行')
  expect(page.sent(shops)).toEqual([{ ...asked, opAreaId: 0, productId: 1011 }])
  expect(page.text()).toMatch(/商品店铺排行 .*已售罄 大衣 YM1011 12.50 0 1 0 2.50/)
  await page.tap('返回', '大衣')
  expect(page.sent('RptApi/GetAll')[0]).toMatchObject({
    queryCondition: {
      ou_id: '31,32',
      product_id: '1011',
      bill_date_start: asked.dateTimeStart,
      bill_date_end: asked.dateTimeEnd,
    },
  })
  await page.tap('地区销售', '华南战区', '福建省')
  expect(page.sent(areas)).toEqual(['', 2].map((opAreaId) => ({ ...asked, opAreaId, productId: 1011 })))
  expect(page.sent(shops).at(-1)).toEqual({ ...asked, opAreaId: 22, productId: 1011 })
  expect(page.text()).toContain('福建省——商品店铺排行')
  await page.tap('返回', '返回')
  expect(page.sent(areas).at(-1)).toEqual({ ...asked, opAreaId: '', productId: 1011 })
})
