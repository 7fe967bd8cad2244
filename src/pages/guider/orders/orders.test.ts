import { afterEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, plain, type Sent } from '#test/openPage'
import { updateToday } from '@/store'
import type { MallOrder } from './assumed'
import { refundText, sumPrice } from './orders'
import { cutAmount } from './presales'
import './OrdersPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())

test.each([
  [0, '12.50', '¥12.50'],
  ['100', '12.50', '100积分+¥12.50'],
  ['30', '0', '30积分'],
  [undefined, 5, '¥5'],
])('a refund of %s points and %s yuan is shown as "%s"', (refund_point, refund_amount, text) => {
  expect(refundText({ refund_point, refund_amount }, '积分')).toBe(text)
})
test('an order that the mall sends without its goods has a price of 0', () =>
  expect(sumPrice({ extend_order_goods: null } as MallOrder)).toBe(0))
test.each([
  [12.345, '12.34'],
  [19.99, '19.99'],
  [0.29, '0.29'],
  [3.999, '3.99'],
  [7, '7.00'],
])('the amount %d is cut to whole cents, so no more is shown than was paid', (amount, text) =>
  expect(cutAmount(amount)).toBe(text),
)

const rows = (...orders: string[]) => ({
  code: 200,
  hasmore: false,
  datas: {
    order_group_list: orders.map((order_sn) => ({ order_list: [{ order_id: order_sn, order_sn, order_state: 20 }] })),
  },
})
async function open(query: string, mall: (sent: Sent) => unknown) {
  page = await openPage(`/pages/guider/myorder/myorder?${query}`, {
    storage: {
      Authorization: 'G',
      paraValue: '1',
      guiderMess: { employeeId: 1002, userId: 'E1002', storeCode: '390', mallUrl: 'https://mall.test' },
    },
    replies: {
      'GuiderV2Login/GetModulesTree': [{ moduleCode: 'guider' }],
      'GuiderV2Login/GetParaByCode': null,
      '/mobile/index.php': mall,
    },
  })
}
const asked = () => page.requests.filter(({ url }) => url.pathname === '/mobile/index.php')

test('a member’s orders are requested for all guides and days, and each tab begins with page 1', async () => {
  await open('memberId=7&memberCard=V7&time=今日', () => plain(rows('A1')))
  expect(asked().at(-1)!.fields).toMatchObject({
    op: 'get_sales_orders',
    curpage: '1',
    sales_id: '',
    crm_member_id: '7',
    card_no: 'V7',
    start_payment_time: '',
    is_book: 'true',
  })
  await page.tap('待付尾款')
  expect(asked().at(-1)!.fields).toMatchObject({ order_state: '5', is_book: 'false', curpage: '1' })
})

test('orders are shown even if the mall sends its answer as a text', async () => {
  await open('memberId=7', () =>
    Object.assign(plain({}), { reply: () => new Response(` ${JSON.stringify(rows('A1'))}`) }),
  )
  expect(page.text()).toContain('A1')
})

test('a late answer is never shown under another tab', async () => {
  let late: (rows: unknown) => void = () => {}
  await open('order_state=3', () => new Promise((answer) => (late = answer)))
  const first = late
  await page.tap('已发货')
  late(plain(rows('SENT')))
  first(plain(rows('WAITING')))
  await page.settle()
  expect([page.text().includes('SENT'), page.text().includes('WAITING')]).toEqual([true, false])
})

test('a failed page is requested again, so that no order is missing', async () => {
  let isDown = false
  await open('memberId=7', ({ url }) =>
    isDown
      ? noConnection()
      : plain({ ...rows(`SC${url.searchParams.get('curpage')}`), hasmore: url.searchParams.get('curpage') !== '3' }),
  )
  isDown = true
  await page.scroll(page.find('SC1').closest('.app-list')!)
  isDown = false
  await page.tap('加载失败，点此重试')
  expect(page.text()).toContain('SC2')
  // After opening an order further down, the list returns to it.
  await page.tap('SC2')
  await page.stack.back()
  await page.settle()
  expect([page.text().includes('SC1'), page.text().includes('SC2')]).toEqual([true, true])
})

test('this month’s orders, left open overnight, include those of the new day', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2027, 0, 20, 20) })
  updateToday()
  await open('time=本月', () => plain(rows('A1')))
  vi.setSystemTime(new Date(2027, 0, 21, 8))
  updateToday()
  await page.settle()
  vi.useRealTimers()
  const lastDays = asked().map(({ fields }) => new Date(String(fields.end_payment_time)).getDate())
  expect([...new Set(lastDays)]).toEqual([20, 21])
  expect(page.text()).toContain('本月 2027.01.01-2027.01.21')
})
