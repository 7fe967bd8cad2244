import { afterEach, expect, test, vi } from 'vitest'
import { openPage, refused, storeUser, type Replies, type Sent } from '../../../../tests/support/openPage'
import { login, shop } from '../../../../tests/support/till'
import { BusinessStatusCheck } from '@/foodOrders'
import './FoodOrderPage.vue'
import './OrderingCenterPage.vue'

test.each([
  ['07:59:59', 1, 2],
  ['08:00:00', 1, 0],
  ['21:30:00', 1, 0],
  ['21:30:01', 1, 2],
  ['12:00:00', 0, 1],
])('at %s, a counter whose switch is %i has the business status %i', (time, businessStatus, state) => {
  expect(
    BusinessStatusCheck(
      { businessStatus, startTime: '2000-01-01T08:00:00', endTime: '2000-01-01T21:30:00' },
      new Date(`2026-12-23T${time}.700`),
    ),
  ).toBe(state)
})

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())
const shows = (text: string) => vi.waitFor(() => expect(page.text()).toContain(text))
/** A till that takes guests' orders. */
async function openTill(replies: Replies) {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: login },
    replies: {
      ...shop,
      'ModuleManagement/GetButtonPermission': { NormalSales: 1 },
      'SdQrFood/GetCounterFoodInfo': { id: 1, productRangRule: 1 },
      ...replies,
    },
  })
  await shows('扫描商品开始收银')
}

test('an order that a colleague has accepted is reported, and another is accepted from its details', async () => {
  const waiting = [
    { id: 1, billCode: 'DC1', ticketNo: '001', payamount: 26, saleTypeId: 402, shopID: 11, ouID: 3 },
    { id: 2, billCode: 'DC2', ticketNo: '002', payamount: 0.1, saleTypeId: 402, shopID: 11, ouID: 3 },
  ]
  /** Whether a tap could reach an order that has moved on, while the list was asked for. */
  let canTap = true
  await openTill({
    'SdCounter/GetCounterPrintList': [],
    'SdPosOrder/UpdateOrderPrintCount': null,
    'SdPosOrder/QueryQrFoodOrderList': () => {
      canTap = !document.querySelector('.loading-mask')
      return { items: [...waiting], totalCount: waiting.length, pendingOrdersCount: waiting.length }
    },
    'SdPosOrder/UpdateQrFoodStatus': ({ fields }: Sent) => {
      waiting.shift()
      return fields.posOrderId === 1 ? refused('该订单已被接单') : null
    },
    'SdPosOrder/GetOrderPrintValue': {
      billCode: 'DC2',
      ticketNo: '002',
      payamount: '0.10',
      detailList: [{ skuName: '茉莉花茶 热', qty: 2, payamount: '0.10' }],
    },
  })
  await page.tap('更多', '点餐中心')
  await shows('2 单')
  expect(page.text()).toContain('26.10')
  page.find('001').closest('.food-order')!.querySelector<HTMLElement>('.btn')!.click()
  await shows('该订单已被接单')
  await shows('1 单')
  expect(canTap).toBe(false)
  await page.tap('002')
  await shows('茉莉花茶 热')
  await page.tap('接单')
  await shows('这里还没有订单')
  expect(page.sent('SdPosOrder/UpdateQrFoodStatus')).toMatchObject([
    { posOrderId: 1, status: 403 },
    { posOrderId: 2, shopId: 11, ouId: 3, billCodeOrCode: 'DC2', status: 403 },
  ])
})

test('an order marked as ready leaves the list at once, and taps are blocked until it reloads', async () => {
  const orders = [1, 2, 3].map((id) => ({
    id,
    billCode: `DC${id}`,
    ticketNo: `00${id}`,
    payamount: 26,
    saleTypeId: 403,
  }))
  let answer = () => {}
  await openTill({
    'SdPosOrder/QueryQrFoodOrderList': { items: orders, totalCount: 3 },
    'SdPosOrder/UpdateQrFoodStatus': null,
    'SdPosOrder/GetOrderPrintValue': { billCode: 'DC1', detailList: [] },
  })
  await page.tap('更多', '点餐中心', '备餐中')
  await shows('3 单')
  page.replies['SdPosOrder/QueryQrFoodOrderList'] = () =>
    new Promise((resolve) => (answer = () => resolve({ items: orders.slice(1), totalCount: 2 })))
  page.find('001').closest('.food-order')!.querySelector<HTMLElement>('.btn')!.click()
  await shows('2 单')
  expect(document.querySelector('.loading-mask')).not.toBeNull()
  answer()
  await vi.waitFor(() => expect(document.querySelector('.loading-mask')).toBeNull())
  expect(page.text()).toContain('2 单')
})

test('a finished order offers no further step, whichever tab it is opened from', async () => {
  const done = { id: 5, billCode: 'DC5', ticketNo: '005', payamount: 26, saleTypeId: 404, shopID: 11, ouID: 3 }
  await openTill({
    'SdPosOrder/QueryQrFoodOrderList': { items: [done], totalCount: 1 },
    // A back end may leave out the order's state here.
    'SdPosOrder/GetOrderPrintValue': { billCode: 'DC5', detailList: [{ skuName: '茉莉花茶 热', qty: 2 }] },
  })
  await page.tap('更多', '点餐中心')
  await shows('005')
  await page.tap('005')
  await shows('茉莉花茶 热')
  expect(page.text()).toContain('补打标签')
  expect([...document.querySelectorAll('button')].map(({ textContent }) => textContent)).not.toContain('接单')
})

test.each([
  ['is in sight when the page opens', [], '待接单', '接单'],
  // The kitchen's printer is on the local network, which a browser can't reach.
  [
    'is left to the desk by a device that prints nothing',
    [{ templateType: 1, appPrintType: 8 }],
    '已完成',
    '接单（不打印）',
  ],
])('a waiting order %s, and its pickup code is shown when it is finished', async (_where, printers, tab, accept) => {
  const order = { id: 3, billCode: 'DC3', ticketNo: '003', payamount: 26, saleTypeId: 402, shopID: 11, ouID: 3 }
  let waiting = 0
  await openTill({
    'BasParaConfig/GetParasByCodes': [{ paraCode: 'SD0163', paraValue: '1' }],
    'SdCounter/GetCounterPrintList': printers,
    'SdPosOrder/QueryQrFoodOrderList': ({ fields }: Sent) => ({
      items: fields.saleTypeId === order.saleTypeId ? [order] : [],
      totalCount: 1,
      pendingOrdersCount: waiting,
    }),
    'SdPosOrder/UpdateQrFoodStatus': ({ fields }: Sent) => void (order.saleTypeId = Number(fields.status)),
    'SdPosOrder/UpdateOrderPrintCount': null,
    'SdPosOrder/GetOrderPrintValue': { billCode: 'DC3', ticketNo: '003', detailList: [] },
  })
  const shownTab = () => [...document.querySelectorAll('[role=tab][aria-selected=true]')].at(-1)?.textContent
  await page.tap('更多', '点餐中心', '备餐中', '返回', '更多', '点餐中心')
  await vi.waitFor(() => expect(shownTab()).toContain('备餐中'))
  waiting = 1
  await page.tap('已完成', '返回', '更多', '点餐中心')
  await vi.waitFor(() => expect(shownTab()).toContain(tab))
  await page.tap('待接单', accept)
  waiting = 0
  await page.tap('备餐中', '备餐完成')
  await shows('已完成，取餐码 003')
})
