import { call, signInPage } from '@/api'
import { serverTime } from '@/common'
import { pages, playFile, toast } from '@/platform'
import { logger, useTillTexts } from '@/pos/counter'
import { till } from '@/pos/sale'
import { askCounterFoodInfo, counterFoodInfo, loadCounterFoodInfo } from '@/pos/stock'
import { destroy } from './announcements'
import { askOrders, reloadOrders } from './orders'
import { followDelays } from './reminders'
import { servePapers, takeAll } from './taking'

const tenSeconds = 10_000
const fiveMinutes = 300_000

/** Waits for so long, or until the till is left. */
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

/** Rings. A device that may not yet make a sound says it. */
const ring = () =>
  playFile('/static/mobilePOS/orderReminder.mp3').ended.catch(() =>
    toast(useTillTexts()('newFoodOrder', '有新的点餐订单')),
  )

/** So long (ms) a guest waits for his order, also when it is another day by then. */
const patience = 900_000

/** The day's orders that nobody has taken; just after midnight also the last ones of the day before. */
async function waitingOrders() {
  const { items } = await askOrders({ saleTypeId: 402 })
  const since = new Date(serverTime().getTime() - patience)
  if (items?.length || since.toDateString() === serverTime().toDateString()) return items ?? []
  const yesterday = await askOrders({ saleTypeId: 402, salesTime: since.toISOString() })
  return (yesterday.items ?? []).filter(({ billDate }) => Date.parse(billDate ?? '') >= since.getTime())
}

/** Takes all that wait, and hands their papers over. Answers how long that took. */
async function takeWaiting(trace: string) {
  const began = Date.now()
  logger.step(trace, '先查询自动接单数据')
  const items = await waitingOrders()
  logger.step(trace, '查询到自动接单数据')
  if (!items.length) {
    logger.error(trace, '没有查询到待接单订单')
    return 0
  }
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

/** How many orders waited to be taken when somebody looked last. */
let lastWaiting = 0

/** Looks once whether guests have ordered. Answers for how long it had to do with them. */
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
  const isAutomatic = !!counterFoodInfo.value?.isAutomatic
  if (isAutomatic && counts?.assignedOrderCount) {
    logger.step(trace, '开启自动接单和新订单提醒')
    void ring()
    return takeWaiting(trace)
  }
  // An order is named as new only once: a lost answer, or another till at the counter, leaves that more of them wait.
  const waits = counts?.assignedOrderCount ?? 0
  if (counts?.newOrderCount || waits > lastWaiting) void ring()
  if (counts?.newOrderCount || waits !== lastWaiting) void reloadOrders().catch(() => {})
  lastWaiting = waits
  // A quiet look leaves no trace.
  logger.delete(trace)
  return 0
}

/** Over the work, while somebody signs in again, nothing can be asked. */
const isSigningIn = () => pages.root.pages.some(({ route }) => signInPage.endsWith(route))

async function followOrders(life: AbortSignal) {
  let hasFailed = false
  let took = 0
  await servePapers()
  while (!life.aborted) {
    // Where taking them was so much work, the next ones are waiting already.
    if (took <= tenSeconds) await pause(tenSeconds, life)
    took = 0
    if (life.aborted || !counterFoodInfo.value || isSigningIn()) continue
    await servePapers()
    const trace = logger.begin('vuexNewOrderTimerlogger', { items: { date: Date.now() } })
    try {
      took = await check(trace, life)
      hasFailed = false
    } catch (error) {
      // An hour without a network leaves one trace, not hundreds.
      if (hasFailed || life.aborted) logger.delete(trace)
      else logger.error(trace, (error as Error).message)
      hasFailed = true
    }
  }
}

/** A counter may be opened and closed for orders from the office. */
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
  lastWaiting = 0
  await loadCounterFoodInfo()
  while (counterFoodInfo.value === undefined && !life.aborted) await pause(tenSeconds, life).then(loadCounterFoodInfo)
  if (!counterFoodInfo.value || life.aborted) return
  followHours(life)
  followDelays(life)
  await followOrders(life)
}

/** Looks after the guests' orders for as long as the till is open. */
export function followFoodOrders(life: AbortSignal) {
  life.addEventListener('abort', destroy)
  return begin(life)
}
