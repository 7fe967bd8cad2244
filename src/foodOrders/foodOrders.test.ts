import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { signInPage } from '@/api'
import { device, pages } from '@/platform'
import { PrintExecution } from '@/print'
import { state } from '@/store'
import { noConnection, playBackEnd, refused, type Replies, type Sent } from '../../tests/support/backEnd'
import { login } from '../../tests/support/till'
import { POSCounterPrintList } from '@/pos/counter'
import { counterFoodInfo, loadCounterFoodInfo } from '@/pos/stock'
import { followFoodOrders } from './follow'
import { notifyGuest } from './messages'
import { ordersIn, QueryQrFoodOrderList, shownOrders } from './orders'
import { reprintLabels } from './papers'
import { finishOrder, servePapers, takeAll, takeOrder } from './acceptedOrders'
import { storage } from '#test/storage'

vi.mock('@/print', async (original) => ({
  ...(await original<object>()),
  PrintExecution: vi.fn(() => Promise.resolve()),
}))
const printed = () => vi.mocked(PrintExecution).mock.calls.map(([{ KitchenReceiptData: kitchen }]) => kitchen?.item.id)

const heard: string[] = []
vi.stubGlobal(
  'Audio',
  class {
    onended?: () => void
    constructor(path: string) {
      heard.push(path)
    }
    play = () => Promise.resolve(this.onended?.())
    pause() {}
    removeAttribute() {}
  },
)

const food = (id: number, saleTypeId: 402 | 403 | 404 = 402) => ({
  id,
  billCode: `DC${id}`,
  billDate: new Date().toISOString(),
  shopID: 11,
  ouID: 3,
  payamount: 26,
  saleTypeId,
})
const settings = { id: 71, appId: 'wx', receiveMsgTemplate: 'taken', prepareMsgTemplate: 'ready' }
let backEnd: ReturnType<typeof playBackEnd>
function play(replies: Replies = {}) {
  backEnd = playBackEnd({
    'SdQrFood/GetCounterFoodInfo': settings,
    'SdPosOrder/QueryQrFoodOrderList': { items: [], totalCount: 0 },
    'SdPosOrder/QueryQrFoodOrderCountNew': { assignedOrderCount: 0, newOrderCount: 0 },
    'SdPosOrder/GetOrderPrintValue': ({ fields }: Sent) => ({
      id: Number(fields.Id),
      billCode: `DC${fields.Id}`,
      memberMobile: '139',
      detailList: [{ skuName: '花茶 热', productName: '花茶' }],
    }),
    'SdPosOrder/UpdateOrderPrintCount': null,
    'SdPosOrder/UpdateQrFoodStatus': null,
    'Template/SendMiniSubscribeMsg': { errcode: 0 },
    'RetailLog/AddPosError': null,
    'SdCounter/GetCounterPrintList': [],
    ...replies,
  })
  return backEnd
}
const messages = () => backEnd.sent('Template/SendMiniSubscribeMsg').map(({ templateId }) => templateId)
const checks = () => backEnd.sent('SdPosOrder/QueryQrFoodOrderCountNew').length
let stop = () => {}
function follow() {
  const life = new AbortController()
  stop = () => life.abort()
  void followFoodOrders(life.signal)
}

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-12-23T06:00:00Z') })
  storage.set('apiUrl', { baseIP: 'https://erp.test' })
  storage.remove('owedPapers')
  Object.assign(state, { posLogin: login, organizationParameter: {} })
  counterFoodInfo.value = settings as never
  shownOrders.value = { saleTypeId: 402 }
  heard.length = 0
  vi.mocked(PrintExecution).mockClear()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})
afterEach(() => {
  stop()
  delete window.nativeShell
  Reflect.deleteProperty(navigator, 'wakeLock')
  vi.useRealTimers()
})

test.each([
  [12, 1],
  [8, 0],
])(
  'a till accepts all new orders in one request; printing them for %i s is followed by %i immediate checks',
  async (seconds, atOnce) => {
    const slowly = async ({ fields }: Sent) => {
      await new Promise((resolve) => setTimeout(resolve, seconds * 500))
      return { id: Number(fields.Id), billCode: `DC${fields.Id}`, detailList: [] }
    }
    const counts = vi
      .fn()
      .mockReturnValueOnce({ assignedOrderCount: 3, newOrderCount: 3 })
      .mockReturnValue({ assignedOrderCount: 0, newOrderCount: 0 })
    play({
      'SdQrFood/GetCounterFoodInfo': { ...settings, isAutomatic: true },
      'SdPosOrder/QueryQrFoodOrderCountNew': counts,
      'SdPosOrder/GetOrderPrintValue': slowly,
      'SdPosOrder/QueryQrFoodOrderList': { items: [food(1), food(2), food(3)], totalCount: 3 },
      // A colleague has accepted the second one in the meantime.
      'SdPosOrder/BatchUpdateQrFoodStatus': [3, 1],
    })
    follow()
    await vi.advanceTimersByTimeAsync(10_100 + seconds * 1000)
    expect(backEnd.sent('SdPosOrder/BatchUpdateQrFoodStatus')).toEqual([
      { posOrderIds: [1, 2, 3], shopId: 11, counterId: 111, ouId: 3, assigneeTerm: 1 },
    ])
    expect(printed()).toEqual([3, 1])
    expect(heard).toEqual(['/static/mobilePOS/orderReminder.mp3'])
    expect(checks()).toBe(1 + atOnce)
    await vi.advanceTimersByTimeAsync(10_000)
    expect(checks()).toBe(2 + atOnce)
  },
)

test.each([
  { case: 'has none of the kitchen’s printers', printers: [{ templateType: 1, appPrintType: 8 }], accepts: 0 },
  { case: 'has one of two', printers: [8, 4].map((type) => ({ templateType: 1, appPrintType: type })), accepts: 1 },
  { case: 'belongs to a counter without any', printers: [{ templateType: 2, appPrintType: 8 }], accepts: 1 },
  { case: 'prints no tickets', printers: [{ templateType: 1, appPrintType: 8 }], SD0163: '0', accepts: 1 },
  { case: 'has the printer built in', printers: [{ templateType: 1, appPrintType: 7 }], brand: 'SUNMI', accepts: 1 },
  { case: 'is a private phone', printers: [{ templateType: 1, appPrintType: 7 }], brand: 'Xiaomi', accepts: 0 },
])('a till that $case rings, and accepts $accepts orders', async ({ printers, SD0163 = '1', brand, accepts }) => {
  Object.assign(state, { organizationParameter: { SD0163 } })
  if (brand) window.nativeShell = { platform: 'android', brand, plugins: { PosPrinterModule: {} } }
  play({
    'SdQrFood/GetCounterFoodInfo': { ...settings, isAutomatic: true },
    'SdCounter/GetCounterPrintList': printers,
    'SdPosOrder/QueryQrFoodOrderCountNew': { assignedOrderCount: 1, newOrderCount: 1 },
    'SdPosOrder/QueryQrFoodOrderList': { items: [food(1)], totalCount: 1 },
    'SdPosOrder/BatchUpdateQrFoodStatus': [1],
  })
  await POSCounterPrintList.load()
  follow()
  await vi.advanceTimersByTimeAsync(10_100)
  expect([heard.length, backEnd.sent('SdPosOrder/BatchUpdateQrFoodStatus').length]).toEqual([1, accepts])
})

test('an order from just before midnight is accepted after it, but not those left from the evening', async () => {
  vi.setSystemTime('2026-12-23T15:59:55Z')
  const late = { ...food(2), billDate: '2026-12-23T12:00:00Z' }
  const ordered = [food(1), late]
  play({
    'SdQrFood/GetCounterFoodInfo': { ...settings, isAutomatic: true },
    'SdPosOrder/QueryQrFoodOrderCountNew': { assignedOrderCount: 2, newOrderCount: 1 },
    'SdPosOrder/QueryQrFoodOrderList': ({ fields }: Sent) => ({
      items: ordered.filter(({ billDate }) => billDate >= String(fields.billDateStartTime)),
      totalCount: 0,
    }),
    'SdPosOrder/BatchUpdateQrFoodStatus': [1],
  })
  follow()
  await vi.advanceTimersByTimeAsync(10_100)
  expect(backEnd.sent('SdPosOrder/BatchUpdateQrFoodStatus')).toMatchObject([{ posOrderIds: [1] }])
})

test('an order from just before midnight is still on view after it, and can be accepted by hand', async () => {
  vi.setSystemTime('2026-12-31T15:58:00Z')
  const [early, late] = [{ ...food(2), billDate: '2026-12-31T12:00:00Z' }, food(1)]
  play({
    'SdPosOrder/QueryQrFoodOrderList': ({ fields }: Sent) => ({
      items: [early, late].filter(({ billDate }) => billDate >= String(fields.billDateStartTime)),
      totalCount: 1,
    }),
  })
  vi.setSystemTime('2026-12-31T16:03:00Z')
  await QueryQrFoodOrderList({ saleTypeId: 402 })
  expect(ordersIn(402)).toEqual([late])
  await takeOrder(late)
  expect(backEnd.sent('SdPosOrder/UpdateQrFoodStatus')).toMatchObject([
    { billDateStartTime: '2026-12-30T16:00:00.000Z', billDateEndTime: '2026-12-31T15:59:59.000Z' },
  ])
})

test('new orders ring and appear in the open list, and a closed till starts no further check', async () => {
  const counts = vi
    .fn()
    .mockReturnValueOnce({ assignedOrderCount: 1, newOrderCount: 1 })
    .mockReturnValueOnce({ assignedOrderCount: 1, newOrderCount: 0 })
  play({
    'SdPosOrder/QueryQrFoodOrderCountNew': counts,
    'SdPosOrder/QueryQrFoodOrderList': { items: [food(1)], totalCount: 1, pendingOrdersCount: 1 },
  })
  follow()
  await vi.advanceTimersByTimeAsync(20_100)
  expect(heard).toHaveLength(1)
  expect(ordersIn(402)).toMatchObject([{ id: 1 }])
  expect(backEnd.sent('SdPosOrder/BatchUpdateQrFoodStatus')).toHaveLength(0)
  counts.mockImplementation(
    () => new Promise((resolve) => setTimeout(resolve, 1000, { assignedOrderCount: 1, newOrderCount: 1 })),
  )
  await vi.advanceTimersByTimeAsync(10_000)
  stop()
  await vi.advanceTimersByTimeAsync(60_000)
  expect([checks(), heard.length]).toEqual([3, 1])
})

test('a till shows and rings for an order whose first report went to another till or got lost', async () => {
  play({
    'SdPosOrder/QueryQrFoodOrderCountNew': { assignedOrderCount: 1, newOrderCount: 0 },
    'SdPosOrder/QueryQrFoodOrderList': { items: [food(7)], totalCount: 1 },
  })
  follow()
  await vi.advanceTimersByTimeAsync(30_100)
  expect([ordersIn(402).map(({ id }) => id), heard, backEnd.sent('SdPosOrder/QueryQrFoodOrderList').length]).toEqual([
    [7],
    ['/static/mobilePOS/orderReminder.mp3'],
    1,
  ])
})

test('reprinted labels of a guest’s order are marked as reprints', async () => {
  play()
  await reprintLabels({ id: 4, billCode: 'DC4', detailList: [{ productProperty: '大杯' }, {}] } as never)
  expect(vi.mocked(PrintExecution).mock.lastCall![0].orderingLabelData!.item.detailList).toEqual([
    { productProperty: '补打,大杯' },
    { productProperty: '补打' },
  ])
})

test('papers printed by a tap while the till waited for another order aren’t printed again', async () => {
  play({ 'SdPosOrder/GetOrderPrintValue': noConnection() })
  for (const id of [1, 2]) await takeOrder(food(id))
  const order = ({ fields }: Sent) => ({ id: Number(fields.Id), billCode: `DC${fields.Id}`, detailList: [] })
  play({ 'SdPosOrder/GetOrderPrintValue': vi.fn(order).mockReturnValueOnce(new Promise(() => {}) as never) })
  const round = servePapers()
  await takeOrder(food(2))
  await vi.advanceTimersByTimeAsync(20_000)
  await round
  expect(printed()).toEqual([2])
})

test('the till keeps checking for orders after loading its settings failed without a sign-in', async () => {
  play()
  follow()
  await vi.advanceTimersByTimeAsync(100)
  backEnd.replies['SdQrFood/GetCounterFoodInfo'] = refused('未登录')
  await loadCounterFoodInfo()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(checks()).toBe(1)
})

test('a till that was opened offline checks for orders as soon as the network is there', async () => {
  play({ 'SdQrFood/GetCounterFoodInfo': noConnection() })
  follow()
  await vi.advanceTimersByTimeAsync(15_000)
  expect(checks()).toBe(0)
  backEnd.replies['SdQrFood/GetCounterFoodInfo'] = settings
  await vi.advanceTimersByTimeAsync(20_000)
  expect(checks()).toBe(1)
})

test.each([
  {
    minutes: {},
    due: [
      [3, 5, 0],
      [3, 0, 10],
    ],
  },
  {
    minutes: { orderMinute: 4, prepareMinute: 2 },
    due: [
      [4, 4, 0],
      [2, 0, 2],
    ],
  },
])('reminders of late orders follow the counter’s minutes, or the usual ones: $minutes', async ({ minutes, due }) => {
  play({
    'SdQrFood/GetCounterFoodInfo': {
      ...settings,
      isOrderTimeoutReminder: true,
      isPrepareTimeoutReminder: true,
      ...minutes,
    },
    'SdQrFoodOrderCreate/GetOrderTimeOut': { posPendingOrder: true, preparingMeals: true },
  })
  follow()
  await vi.advanceTimersByTimeAsync(12 * 60_000 + 100)
  const asked = backEnd
    .sent('SdQrFoodOrderCreate/GetOrderTimeOut')
    .map(({ orderMinute, prepareMinute }) => [orderMinute, prepareMinute].map(Number))
  for (const [period, ...question] of due)
    expect(asked.filter((one) => one.join() === question.join())).toHaveLength(1 + 12 / period)
  expect(new Set(heard)).toEqual(new Set(['/static/video/posPendingOrder.mp3', '/static/video/preparingMeals.mp3']))
})

test.each([
  ['was taken', food(1, 403), {}, true, [1], 0],
  // The request to accept it may still be on its way.
  ['was not taken', food(1, 402), {}, false, [], 1],
  ['was taken and printed by a colleague', food(1, 403), { printCount: 1 }, true, [], 0],
])(
  'an order that %s is looked up when the request to accept it got no answer',
  async (_what, found, value, isTaken, papers, left) => {
    play({
      'SdPosOrder/UpdateQrFoodStatus': noConnection(),
      'SdPosOrder/QueryQrFoodOrderList': { items: [found], totalCount: 1 },
      'SdPosOrder/GetOrderPrintValue': { id: 1, billCode: 'DC1', detailList: [], ...value },
    })
    await (isTaken
      ? expect(takeOrder(food(1))).resolves.toBeUndefined()
      : expect(takeOrder(food(1))).rejects.toThrow('网络连接异常'))
    await servePapers()
    expect([printed(), storage.get('owedPapers')?.length]).toEqual([papers, left])
    vi.advanceTimersByTime(121_000)
    await servePapers()
    expect([printed(), storage.get('owedPapers')]).toEqual([papers, []])
  },
)

test('an order gets its ticket even if a busy back end accepts it only after the time-out', async () => {
  play({
    'SdPosOrder/UpdateQrFoodStatus': noConnection(),
    'SdPosOrder/QueryQrFoodOrderList': { items: [food(9)], totalCount: 1 },
  })
  await expect(takeOrder(food(9))).rejects.toThrow('网络连接异常')
  await servePapers()
  backEnd.replies['SdPosOrder/QueryQrFoodOrderList'] = { items: [food(9, 403)], totalCount: 1 }
  await servePapers()
  expect(printed()).toEqual([9])
})

test.each([
  ['by hand', () => takeOrder(food(1))],
  ['by itself', () => takeAll([food(1), food(2)]).then(servePapers)],
])('an order accepted by an unanswered try gets its papers, though the next try %s is refused', async (_how, again) => {
  play({
    'SdPosOrder/UpdateQrFoodStatus': noConnection(),
    'SdPosOrder/BatchUpdateQrFoodStatus': [2],
    'SdPosOrder/QueryQrFoodOrderList': { items: [food(1)], totalCount: 1 },
  })
  await expect(takeOrder(food(1))).rejects.toThrow('网络连接异常')
  backEnd.replies['SdPosOrder/UpdateQrFoodStatus'] = refused('该订单已被接单')
  backEnd.replies['SdPosOrder/QueryQrFoodOrderList'] = { items: [food(1, 403)], totalCount: 1 }
  await again()
  expect(printed()).toContain(1)
})

test('a tap can accept an order while the till is still looking up the answer to an earlier try', async () => {
  play({ 'SdPosOrder/UpdateQrFoodStatus': noConnection(), 'SdPosOrder/QueryQrFoodOrderList': noConnection() })
  await expect(takeOrder(food(1))).rejects.toThrow('网络连接异常')
  play({ 'SdPosOrder/QueryQrFoodOrderList': { items: [food(1)], totalCount: 1 } })
  void servePapers()
  await takeOrder(food(1))
  expect([backEnd.sent('SdPosOrder/UpdateQrFoodStatus').length, printed()]).toEqual([1, [1]])
})

test('a second tap on an accepted order prints its missing papers, and doesn’t accept it again', async () => {
  play({ 'SdPosOrder/GetOrderPrintValue': noConnection() })
  await expect(takeOrder(food(1))).resolves.toContain('网络连接异常')
  play({ 'SdPosOrder/UpdateQrFoodStatus': refused('该订单已被接单') })
  await expect(takeOrder(food(1))).resolves.toBeUndefined()
  expect(printed()).toEqual([1])
})

test('a guest is called even if finishing the order got no answer at first, and was then refused', async () => {
  play({ 'SdPosOrder/UpdateQrFoodStatus': noConnection(), 'SdPosOrder/QueryQrFoodOrderList': noConnection() })
  await expect(finishOrder(food(1, 403))).rejects.toThrow('网络连接异常')
  play({
    'SdPosOrder/UpdateQrFoodStatus': refused('该订单已完成'),
    'SdPosOrder/QueryQrFoodOrderList': { items: [food(1, 404)], totalCount: 1 },
  })
  await finishOrder(food(1, 403))
  await vi.advanceTimersByTimeAsync(0)
  expect(messages()).toEqual(['ready'])
})

test('after a lost connection, an order that was accepted gets its papers exactly once', async () => {
  play({ 'SdPosOrder/UpdateQrFoodStatus': noConnection(), 'SdPosOrder/QueryQrFoodOrderList': noConnection() })
  await expect(takeOrder(food(1))).rejects.toThrow('网络连接异常')
  await servePapers()
  expect(printed()).toEqual([])
  // The app has been restarted since, so it only knows what is stored.
  play({ 'SdPosOrder/QueryQrFoodOrderList': { items: [food(1, 403)], totalCount: 1 } })
  await Promise.all([servePapers(), servePapers()])
  await servePapers()
  expect([printed(), messages()]).toEqual([[1], ['taken']])
})

test('an order whose data is late delays others only for seconds, and a reopened till prints none twice', async () => {
  play({ 'SdPosOrder/GetOrderPrintValue': noConnection() })
  for (const id of [1, 2]) await takeOrder(food(id))
  const order = ({ fields }: Sent) => ({ id: Number(fields.Id), billCode: `DC${fields.Id}`, detailList: [] })
  const hangsOnce = vi.fn(order).mockReturnValueOnce(new Promise(() => {}) as never)
  play({ 'SdPosOrder/GetOrderPrintValue': hangsOnce })
  follow()
  await vi.advanceTimersByTimeAsync(5000)
  stop()
  follow()
  await vi.advanceTimersByTimeAsync(16_000)
  expect(printed()).toEqual([2])
  await vi.advanceTimersByTimeAsync(10_000)
  expect(printed()).toEqual([2, 1])
})

test('an order is printed only once the service has its data, and never empty', async () => {
  play({ 'SdPosOrder/GetOrderPrintValue': null })
  await expect(takeOrder(food(1))).resolves.toBeTruthy()
  expect(printed()).toEqual([])
  play()
  await servePapers()
  expect(printed()).toEqual([1])
})

test('an order’s papers stay noted until the print queue has them, since the app may be killed before', async () => {
  play()
  let queued = () => {}
  vi.mocked(PrintExecution).mockReturnValueOnce(new Promise((resolve) => (queued = () => resolve(1))))
  const taking = takeOrder(food(1))
  await vi.advanceTimersByTimeAsync(1000)
  expect([printed(), storage.get('owedPapers')]).toMatchObject([[1], [{ id: 1, isTaken: true }]])
  queued()
  await taking
  expect(storage.get('owedPapers')).toEqual([])
})

test('an order that a colleague has just taken is refused in the back end’s words, and not printed', async () => {
  play({ 'SdPosOrder/UpdateQrFoodStatus': refused('该订单已被接单') })
  await expect(takeOrder(food(1))).rejects.toThrow('该订单已被接单')
  await servePapers()
  expect([printed(), messages()]).toEqual([[], []])
})

test('two taps accept an order once; finishing it informs the guest and prints nothing', async () => {
  play()
  await Promise.all([takeOrder(food(1)), takeOrder(food(1))])
  await finishOrder(food(1, 403))
  await vi.advanceTimersByTimeAsync(0)
  expect(backEnd.sent('SdPosOrder/UpdateQrFoodStatus')).toMatchObject([
    { posOrderId: 1, shopId: 11, counterId: 111, ouId: 3, billCodeOrCode: 'DC1', status: 403, assigneeTerm: 1 },
    { posOrderId: 1, status: 404 },
  ])
  expect([printed(), messages()]).toEqual([[1], ['taken', 'ready']])
})

test('a found order is shown in the open tab and in its own, and no late answer replaces it', async () => {
  play({
    'SdPosOrder/QueryQrFoodOrderList': ({ fields }: Sent) =>
      fields.billCode
        ? { items: [food(7, 403)], totalCount: 1 }
        : new Promise((resolve) => setTimeout(resolve, 100, { items: [food(1)], totalCount: 1 })),
  })
  const slow = QueryQrFoodOrderList({ saleTypeId: 402 })
  await QueryQrFoodOrderList({ saleTypeId: 402, billCode: 'DC7' })
  await vi.advanceTimersByTimeAsync(200)
  await slow
  expect([ordersIn(402), ordersIn(403)]).toMatchObject([[{ id: 7 }], [{ id: 7 }]])
})

test.each([
  ['一二三四五六七八九', '一二三四五六七八九,'],
  ['一二三四五六七八九十', '一二三四五六七八...'],
])('the message to a guest writes the product "%s" as "%s"', async (productName, read) => {
  play()
  await notifyGuest(
    {
      id: 1,
      billCode: 'DC1',
      billDate: new Date(2024, 0, 5, 9, 3, 7).toISOString(),
      memberMobile: '139',
      counterName: '1 号',
      detailList: [{ productName }],
    } as never,
    'prepareMsgTemplate',
  )
  const [sent] = backEnd.sent('Template/SendMiniSubscribeMsg')
  expect(JSON.parse(String(sent.data))).toMatchObject({
    productName: read,
    billTime: '2024年1月5日 09:03:07',
    cashier: '1 号',
  })
})

test('a tablet’s screen, but not a phone’s, stays on while the till is open and guests can order', async () => {
  const lights: { released: boolean }[] = []
  const request = async () => {
    await new Promise((resolve) => setTimeout(resolve, 300))
    const light = { released: false, release: async () => void (light.released = true) }
    lights.push(light)
    return light
  }
  Object.defineProperty(navigator, 'wakeLock', { value: { request }, configurable: true })
  const lit = () => lights.map(({ released }) => !released)
  const hours = { startTime: '2000-01-01T00:00:00', endTime: '2026-12-23T06:05:00Z' }
  play({ 'SdQrFood/GetCounterFoodInfo': { ...settings, businessStatus: 1, ...hours } })
  device.isPad = false
  follow()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(lit()).toEqual([])
  device.isPad = true
  await vi.advanceTimersByTimeAsync(60_000)
  expect(lit()).toEqual([true])
  // The page was hidden.
  lights[0].released = true
  await vi.advanceTimersByTimeAsync(11_000)
  expect(lit()).toEqual([false, true])
  // Nobody is there to sign in again.
  pages.root.pages.push({ route: signInPage } as never)
  await vi.advanceTimersByTimeAsync(240_000)
  pages.root.pages.pop()
  expect(lit()).toEqual([false, false])
  stop()
  vi.setSystemTime(new Date('2026-12-23T06:00:00Z'))
  follow()
  await vi.advanceTimersByTimeAsync(100)
  stop()
  await vi.advanceTimersByTimeAsync(1000)
  expect(lit()).toEqual([false, false, false])
  // It is 14:00. Both counters are open past midnight, and the second one is still closed.
  for (const [from, to, isOpen] of [
    ['13:00', '05:00', true],
    ['15:00', '13:00', false],
  ]) {
    const nightHours = { startTime: `2000-01-01T${from}:00`, endTime: `2000-01-01T${to}:00` }
    play({ 'SdQrFood/GetCounterFoodInfo': { ...settings, businessStatus: 1, ...nightHours } })
    follow()
    await vi.advanceTimersByTimeAsync(60_000)
    expect(lit().at(-1)).toBe(isOpen)
    stop()
    await vi.advanceTimersByTimeAsync(1000)
  }
})
