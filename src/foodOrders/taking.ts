import { serverTime } from '@/common'
import { call } from '@/api'
import { isOpen } from '@/changes'
import { till } from '@/pos/sale'
import { owedPapers, type OwedPapers } from './kept'
import { messagePush } from './messages'
import { askOrders, dayOf, shownOrders, type FoodOrder, type OrderState } from './orders'
import { counterItems, GetOrderPrintValue, makeSmallTicket } from './papers'

/**
 * A kitchen that never hears of an order that was taken, or hears of it twice, is the worst that can happen here. So
 * each order is noted before its taking is asked for, and crossed out when its papers are handed to the printers: what
 * a lost answer or a reload leaves behind is looked up and finished later.
 */
const owed = () => owedPapers.get() ?? []
const keep = (orders: OwedPapers[]) => owedPapers.set(orders)
const crossOut = (ids: number[]) => keep(owed().filter(({ id }) => !ids.includes(id)))
const note = (orders: FoodOrder[]) => {
  crossOut(orders.map(({ id }) => id))
  keep([
    ...owed(),
    ...orders.map(({ id, billCode, billDate = serverTime().toISOString() }) => ({
      id,
      billCode,
      billDate,
      counterId: till().counterId,
      askedAt: serverTime().getTime(),
    })),
  ])
  return owedPapers.written()
}
/** These were taken, in this order, and none of the others that were asked for. */
function noteTaken(asked: number[], taken: number[]) {
  const notes = taken.flatMap((id) => owed().filter((one) => one.id === id))
  crossOut(asked)
  keep([...owed(), ...notes.map((one) => ({ ...one, isTaken: true }))])
}

/** Orders that somebody is at work on here. */
const busy = new Set<number>()
async function alone<T>(ids: number[], work: () => Promise<T>) {
  ids.forEach((id) => busy.add(id))
  try {
    return await work()
  } finally {
    ids.forEach((id) => busy.delete(id))
  }
}

async function stateOf({ billCode, billDate }: Pick<FoodOrder, 'billCode' | 'billDate'>) {
  const { items } = await askOrders({ saleTypeId: 402, billCode, salesTime: billDate })
  return items?.find((order) => order.billCode === billCode)?.saleTypeId
}

/** Tells the guest and the kitchen that an order was taken. */
async function serve({ id, isTaken }: Pick<OwedPapers, 'id' | 'isTaken'>, nameField?: 'skuName') {
  const [order] = await Promise.all([GetOrderPrintValue(id), counterItems()])
  // Else our answer was lost because a colleague was faster, and has printed it.
  if (isTaken || !Number(order.printCount)) {
    // From now on the count is our own: an app that is killed here prints it again.
    noteTaken([id], [id])
    messagePush(order, 'receiveMsgTemplate', nameField).catch(() => {})
    await makeSmallTicket(order)
  }
  crossOut([id])
}

/** So long after it was asked for, a busy back end may still take an order (ms). */
const stillComing = 120_000

/** Finishes what was noted. Answers whether the order is taken. */
async function settle(order: OwedPapers) {
  const state = order.isTaken ? 403 : await stateOf(order)
  if (state !== 403) {
    if (state !== 402 || serverTime().getTime() - (order.askedAt ?? 0) > stillComing) crossOut([order.id])
    return false
  }
  await serve(order)
  return true
}

const aDay = 86_400_000

/** Finishes what is left, one order after the other. What can't be finished yet holds up no other. */
export async function servePapers() {
  keep(owed().filter(({ billDate }) => serverTime().getTime() - Date.parse(billDate) < aDay))
  for (const order of owed()) {
    if (order.counterId !== till().counterId || busy.has(order.id)) continue
    await alone([order.id], () => settle(order)).catch((error) => console.warn(order.billCode, error))
  }
}

/** Takes all of them at once. Their papers follow with `servePapers`. */
export async function takeAll(orders: FoodOrder[]) {
  const free = orders.filter(({ id }) => !busy.has(id))
  const posOrderIds = free.map(({ id }) => id)
  const { ouId, shopId, counterId } = till()
  await alone(posOrderIds, async () => {
    await note(free)
    try {
      const taken = await call.post<number[] | null>(
        'retailPort',
        'SdPosOrder/BatchUpdateQrFoodStatus',
        { posOrderIds, shopId, counterId, ouId, assigneeTerm: 1 },
        { quiet: true },
      )
      noteTaken(posOrderIds, taken ?? [])
    } catch (error) {
      if (!isOpen(error)) crossOut(posOrderIds)
      throw error
    }
  })
}

/** On the day that the cashier looks at. */
const UpdateQrFoodStatus = ({ id, shopID, ouID, billCode }: FoodOrder, status: OrderState) =>
  call.post(
    'retailPort',
    'SdPosOrder/UpdateQrFoodStatus',
    {
      posOrderId: id,
      shopId: shopID,
      counterId: till().counterId,
      ouId: ouID,
      billCodeOrCode: billCode,
      status,
      ...dayOf(shownOrders.value.salesTime),
      assigneeTerm: 1,
    },
    { quiet: true },
  )

/** What follows a step can't undo it. Answers why it has to wait. */
const following = (work: Promise<unknown>) =>
  work.then(
    () => undefined,
    (error: Error) => error.message,
  )

/** Takes an order by hand; throws when it isn't taken. Answers why its papers have to wait, if they do. */
export async function takeOrder(order: FoodOrder): Promise<string | undefined> {
  const { id } = order
  if (busy.has(id)) return
  return alone([id], async () => {
    await note([order])
    try {
      await UpdateQrFoodStatus(order, 403)
    } catch (error) {
      if (!isOpen(error)) crossOut([id])
      else if (await settle(owed().find((one) => one.id === id)!)) return
      throw error
    }
    noteTaken([id], [id])
    return following(serve({ id, isTaken: true }, 'skuName'))
  })
}

/** Says that an order is ready; throws when that isn't so. Answers why the guest can't be told, if so. */
export async function finishOrder(order: FoodOrder): Promise<string | undefined> {
  try {
    await UpdateQrFoodStatus(order, 404)
  } catch (error) {
    if (!isOpen(error) || (await stateOf(order)) !== 404) throw error
  }
  return following(
    GetOrderPrintValue(order.id).then((found) => void messagePush(found, 'prepareMsgTemplate').catch(() => {})),
  )
}
