import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, storeUser, type Replies } from '#test/openPage'
import './GoodsRanking.vue'
import './ShopPage.vue'

const CurrentShop = { id: 11, name: '人民路店', code: 'S11' }
let page: Awaited<ReturnType<typeof openPage>>
const open = async (route: string, replies: Replies, parameters = 'shopID=11&parentTime=0') =>
  (page = await openPage(`pages/BI/${route}/${route}?shopName=${encodeURIComponent('人民路店')}&${parameters}`, {
    user: storeUser,
    storage: { CurrentShop },
    replies: { 'ShopManagement/GetCurrentUserShop': [{ id: 11 }, { id: 12 }], ...replies },
  }))
beforeEach(() => void vi.setSystemTime('2027-01-20T12:00:00Z'))
afterEach(() => {
  page.close()
  vi.useRealTimers()
})
const month = (first: Date, last: Date) => ({
  dateTimeStart: first.toISOString(),
  dateTimeEnd: new Date(last.getTime() + 86_399_000).toISOString(),
  dateTypeId: 2,
})

test("a shop's sales open with the whole month, and load more days until a page is empty", async () => {
  const day = {
    dateTime: '2027-01-05',
    qty: 3,
    actualPayamount: 0,
    customerUnitPrice: 12.5,
    billCount: 2,
    jointRate: 1.5,
  }
  await open('totalSales', {
    'StoreEndManagement/SalesOverviewByWeek': [],
    'StoreEndManagement/SalesOverviewList': (sent: { fields: { skipCount: number } }) =>
      sent.fields.skipCount ? [] : [day],
  })
  expect(page.sent('StoreEndManagement/SalesOverviewList')[0]).toEqual({
    shopId: 11,
    ...month(new Date(2027, 0, 1), new Date(2027, 0, 31)),
    skipCount: 0,
    maxResultCount: 25,
  })
  expect(page.text()).toContain('2027-01-05 3.00 0 12.50 2.00 1.5')
  await page.tap('上月')
  expect(page.sent('StoreEndManagement/SalesOverviewByWeek').at(-1)).toEqual({
    shopId: 11,
    ...month(new Date(2026, 11, 1), new Date(2026, 11, 31)),
  })
})

test('the goods ranking requests custom days as a short period, and a month as a long one', async () => {
  const [dateTimeStart, dateTimeEnd] = ['2027-01-01T00:00:00Z', '2027-01-09T00:00:00Z']
  const asked = `shopID=11&dateTimeStart=${dateTimeStart}&dateTimeEnd=${dateTimeEnd}&parentTime=`
  await open('shopcommodity', { 'StoreEndManagement/ProductSalesList': [] }, `${asked}4`)
  await page.tap('本月')
  expect(page.sent('StoreEndManagement/ProductSalesList').map(({ dateTypeId }) => dateTypeId)).toEqual([1, 2])
})

test("a shop's receipts begin with the first payment method, and then follow the chosen one", async () => {
  await open('AmountCollected', {
    'StoreEndManagement/PayTypeTotal': {
      payTypeList: [
        { payTypeid: 3, payName: '微信', payamount: 20 },
        { payTypeid: 0, payName: '现金', payamount: 10 },
      ],
      totalPayamount: 30,
    },
    'StoreEndManagement/PayTypeOverviewList': [],
  })
  await page.tap('现金 10.00')
  expect(page.sent('StoreEndManagement/PayTypeOverviewList').map(({ payTypeid }) => payTypeid)).toEqual([3, 0])
})

test("a month isn't shown as one without receipts when its payment methods can't be loaded", async () => {
  let works = false
  await open('AmountCollected', {
    'StoreEndManagement/PayTypeTotal': () => (works ? { payTypeList: [] } : noConnection()),
  })
  expect(page.text()).not.toContain('暂无数据')
  works = true
  await page.tap('重试')
  expect(page.text()).toContain('暂无数据')
})

test("no address opens a shop that isn't the user's own", async () => {
  await open('SalesTarget', {}, 'shopID=99&parentTime=3')
  await vi.waitFor(() => expect(page.text()).toContain('您不能查看该店铺'))
  expect(page.sent('StoreEndManagement/ShopTargetTotal')).toEqual([])
})
