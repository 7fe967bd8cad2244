import { call, signInPage } from '@/api'
import { readDate, serverTime } from '@/common'
import { pages, playFile, toast } from '@/platform'
import { logger, reachesKitchens, useTillTexts } from '@/pos/counter'
import { till } from '@/pos/sale'
import { askCounterFoodInfo, counterFoodInfo, loadCounterFoodInfo } from '@/pos/stock'
import { destroy } from './announcements'
import { askOrders, reloadOrders } from './orders'
import { followDelays } from './reminders'
import { lightScreen } from './screenLight'
import { servePapers, takeAll } from './acceptedOrders'

const tenSeconds = 10_000
const fiveMinutes = 300_000

/** Waits for this time, or until the till is closed. */
const pause = (time: number, life: AbortSignal) =>
  new Promise<void>((resolve) => {
    const timer = setTimeout(end, time)
    life.addEventListener('abort', end)
    function end() {
      clearTimeout(timer)
      life.removeEventListener('abort', end)
      resolve()
    }
  })

/** Rings. When the device may not play sounds yet, a text is shown. */
const ring = () =>
  playFile('/static/mobilePOS/orderReminder.mp3').ended.catch(() =>
    toast(useTillTexts()('newFoodOrder', '有新的点餐订单')),
  )

/** How long (ms) a guest waits for an order, even past midnight. */
const patience = 900_000

/** Today's orders that nobody has accepted; just after midnight also the last ones of the day before. */
async function waitingOrders() {
  const now = serverTime()
  const { items } = await askOrders({ saleTypeId: 402, salesTime: now.toISOString() })
  const since = new Date(now.getTime() - patience)
  if (items?.length || since.toDateString() === now.toDateString()) return items ?? []
  const yesterday = await askOrders({ saleTypeId: 402, salesTime: since.toISOString() })
  return (yesterday.items ?? []).filter(({ billDate }) => readDate(billDate ?? '').getTime() >= since.getTime())
}

/** How often in a row there was nothing to accept, though orders were counted. */
let emptyLooks = 0

/** Accepts all waiting orders and prints their papers. Returns how long that took. */
async function takeWaiting(trace: string) {
  const began = Date.now()
  logger.step(trace, '先查询自动接单数据')
  const items = await waitingOrders()
  logger.step(trace, '查询到自动接单数据')
  if (!items.length) {
    // The service may count other days too: their orders can only be accepted by hand. A colleague may also have been faster.
    if (++emptyLooks === 2) {
      void ring()
      toast(useTillTexts()('olderFoodOrders', '有今天以前的点餐订单，请在“点餐中心”中查看'))
      logger.error(trace, '没有查询到待接单订单')
    } else logger.delete(trace)
    return 0
  }
  emptyLooks = 0
  void ring()
  logger.step(trace, '批量接单')
  try {
    await takeAll(items)
    logger.step(trace, '批量接单成功')
    logger.end(trace, '批量接单成功')
  } finally {
    void reloadOrders().catch(() => {})
    await servePapers()
  }
  return Date.now() - began
}

interface Counts {
  assignedOrderCount: number
  newOrderCount: number
}

/**
 * How many orders were waiting at the last check. This assumes that `QueryQrFoodOrderCountNew` only counts today's orders: an
 * old one would ring anew after each order of today.
 */
let lastWaitingCount = 0

/** Checks once for new orders. Returns how long it was busy with them. */
async function check(trace: string, life: AbortSignal) {
  const { ouId, shopId, counterId } = till()
  logger.step(trace, '开始请求接口')
  const counts = await call.post<Counts | null>(
    'retailPort',
    'SdPosOrder/QueryQrFoodOrderCountNew',
    { posOrderId: 0, billTypeIds: [402], isNewOrder: true, shopId, counterId, ouId },
    { quiet: true, signal: life },
  )
  if (life.aborted) return 0
  // The till that accepts an order also prints its tickets: if this one can't, another till of the counter can.
  const isAutomatic = !!counterFoodInfo.value?.isAutomatic && reachesKitchens()
  if (isAutomatic && counts?.assignedOrderCount) {
    logger.step(trace, '开启自动接单和新订单提醒')
    return takeWaiting(trace)
  }
  // The service reports each order as new only once. If that answer was lost, or went to another till, only the number of
  // waiting orders has grown.
  const waitingCount = counts?.assignedOrderCount ?? 0
  emptyLooks = 0
  if (counts?.newOrderCount || waitingCount > lastWaitingCount) void ring()
  if (counts?.newOrderCount || waitingCount !== lastWaitingCount) void reloadOrders().catch(() => {})
  lastWaitingCount = waitingCount
  // A check without new orders isn't logged.
  logger.delete(trace)
  return 0
}

/** While somebody has to sign in again, nothing can be requested. */
const isSigningIn = () => pages.root.pages.some(({ route }) => signInPage.endsWith(route))

async function followOrders(life: AbortSignal) {
  let hasFailed = false
  let took = 0
  await servePapers()
  while (!life.aborted) {
    lightScreen(life)
    // If accepting them took long, the next ones are already waiting.
    if (took <= tenSeconds) await pause(tenSeconds, life)
    took = 0
    if (life.aborted || !counterFoodInfo.value || isSigningIn()) continue
    await servePapers()
    const trace = logger.begin('vuexNewOrderTimerlogger', { items: { date: Date.now() } })
    try {
      took = await check(trace, life)
      hasFailed = false
    } catch (error) {
      // An hour without a network is logged once, not hundreds of times.
      if (hasFailed || life.aborted) logger.delete(trace)
      else logger.error(trace, (error as Error).message)
      hasFailed = true
    }
  }
  lightScreen(life)
}

/** The office can open and close a counter for orders. */
function followHours(life: AbortSignal) {
  const timer = setInterval(async () => {
    const now = await askCounterFoodInfo().catch(() => null)
    if (!now || !counterFoodInfo.value || life.aborted) return
    const { businessStatus, startTime, endTime } = now
    counterFoodInfo.value = { ...counterFoodInfo.value, businessStatus, startTime, endTime }
  }, fiveMinutes)
  life.addEventListener('abort', () => clearInterval(timer))
}

async function begin(life: AbortSignal) {
  counterFoodInfo.value = undefined
  lastWaitingCount = 0
  await loadCounterFoodInfo()
  while (counterFoodInfo.value === undefined && !life.aborted) await pause(tenSeconds, life).then(loadCounterFoodInfo)
  if (!counterFoodInfo.value || life.aborted) return
  followHours(life)
  followDelays(life)
  await followOrders(life)
}

/** Handles the guests' orders for as long as the till is open. */
export function followFoodOrders(life: AbortSignal) {
  life.addEventListener('abort', destroy)
  return begin(life)
}
