import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { customerUser, officeUser, openPage, storeUser, type Replies, type Sent } from '#test/openPage'
import './TrackingPage.vue'

const service = 'SaleFollowBI'
const figures = { qty: 10, amount: 1234.5, deliveryQty: 4, undeliveredQty: 6 }
const listed = (row: object, totalCount = 1) => ({ items: [{ ...figures, ...row }], totalCount })
const replies: Replies = {
  ...Object.fromEntries(
    ['SearchSummaryData', 'SummaryByWarZoneManager', 'SummaryByCustomer', 'SummaryBySoProduct'].map((name) => [
      `${service}/${name}`,
      figures,
    ]),
  ),
  [`${service}/GetSummaryList`]: listed({
    opAreaId1: 1,
    opAreaId2: 11,
    opAreaName1: '华东战区',
    opAreaName2: '浙江省',
    warZoneManager: '林建国',
  }),
  [`${service}/GetCustomerList`]: listed({ customerId: 501, customerName: '晨光服饰商行' }),
  [`${service}/GetGoodsList`]: listed({ productId: 1002, productName: '宽松牛仔长裤', productCode: 'BX1002' }),
  [`${service}/GetOrderList`]: listed({
    billCode: 'XD1',
    billDate: '2027-01-20T02:00:00Z',
    deliveryDate: '2027-01-27T02:00:00Z',
  }),
}
let page: Awaited<ReturnType<typeof openPage>>
async function open(user = officeUser, storage = {}, more: Replies = {}) {
  page = await openPage('pages/BI/screen/screen', { user, storage, replies: { ...replies, ...more } })
  await page.stack.open('pages/Report/orderTrackingReport/orderTrackingReportList')
  await page.settle()
}
const sent = (name: string) => page.sent(`${service}/${name}`).at(-1) as Sent['fields']
beforeEach(() => void vi.setSystemTime('2027-01-20T12:00:00Z'))
afterEach(() => {
  page.close()
  vi.useRealTimers()
})

test('order tracking keeps its search from area to order, and back shows the level above unchanged', async () => {
  await open(officeUser, { searchParams: { marketLeader: '何静', timeindex: 1, startTime: '', endTime: '' } })
  expect(sent('GetSummaryList')).toMatchObject({
    dateTimeStart: '2027/1/20 00:00:00',
    dateTimeEnd: '2027/1/20 23:59:59',
    ouIds: [3],
    skipCount: 0,
    maxResultCount: 20,
  })
  expect(sent('GetSummaryList')).not.toHaveProperty('route')
  await page.tap('浙江省')
  expect(sent('GetCustomerList')).toMatchObject({
    marketingHeadName: '何静',
    route: 'orderTrackingReport',
    curOpAreaIds1: 1,
    curOpAreaIds2: 11,
    curWarZoneManagerName: '林建国',
  })
  await page.tap('晨光服饰商行', '宽松牛仔长裤')
  expect(sent('GetOrderList')).toMatchObject({
    marketingHeadName: '何静',
    curCustomerId: 501,
    curProductId: 1002,
    curOpAreaIds2: 11,
  })
  expect(document.body.textContent).toMatch(/宽松牛仔长裤.*何静.*XD1/)
  await page.tap('返回')
  expect(document.body.textContent).toContain('晨光服饰商行')
  expect(page.sent(`${service}/GetGoodsList`)).toHaveLength(1)
})

test('a customer can track only their own orders, and a shop without a customer requests none', async () => {
  await open(customerUser, { ContactDetail: { id: 502, contactCode: 'K', contactName: '晨光二店' } })
  expect(sent('GetGoodsList')).toMatchObject({ customerIds: [502], curCustomerId: 502 })
  expect(page.sent(`${service}/GetSummaryList`)).toEqual([])
  expect(page.text()).toContain('晨光二店')
  page.close()
  await open(
    storeUser,
    { CurrentShop: { id: 11, name: '人民路店', code: 'S11' } },
    { [`${service}/GetShopDetails`]: { shopId: 11, customerId: 0 } },
  )
  expect(page.text()).toContain('没有订单可以跟踪')
  expect(page.sent(`${service}/GetGoodsList`)).toEqual([])
})

test('the landscape page of order tracking shows the goods of the customer that it was opened for', async () => {
  page = await openPage('pages/BI/screen/screen', {
    storage: {
      landscapeVal: {
        isCus_cus_goodslist: true,
        curOpAreaIds1: 1,
        curOpAreaIds2: 11,
        curCustomerId: 501,
        curCustomerName: '晨光服饰商行',
        params: { ouIds: [31], dateTimeStart: '2027/1/1 00:00:00', dateTimeEnd: '2027/1/9 23:59:59' },
      },
    },
    replies,
  })
  await page.stack.open('pages/Report/orderTrackingReport/base/landscapescreen')
  await page.settle()
  expect(sent('GetGoodsList')).toMatchObject({
    ouIds: [31],
    curCustomerId: 501,
    curOpAreaIds2: 11,
    dateTimeStart: '2027/1/1 00:00:00',
  })
})
