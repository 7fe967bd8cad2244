import { shallowRef } from 'vue'
import { readDate, serverTime } from '@/common'
import { call } from '@/api'
import { mayBeDone, mayStillArrive } from '@/changes'
import { briefly, POSCounterPrintList } from '@/pos/counter'
import { GetOrderPrintValue } from '@/pos/orders'
import { till } from '@/pos/sale'
import { owedPapers, type OwedPapers } from './kept'
import { notifyGuest } from './messages'
import { askOrders, dayOf, shownOrders, type FoodOrder, type OrderState } from './orders'
import { printOrderPapers } from './papers'

/**
 * The worst that can happen here is that a kitchen never hears of an accepted order, or hears of it twice. So each order is
 * noted before it is accepted, and the note is removed when its papers are in the print queue: after a lost answer or a reload, the
 * remaining notes are checked and finished.
 */
const owed = () => owedPapers.get() ?? []
const saveOwed = (orders: OwedPapers[]) => owedPapers.set(orders)
const crossOut = (ids: number[]) => saveOwed(owed().filter(({ id }) => !ids.includes(id)))
const noteOf = (id: number) => owed().find((one) => one.id === id)
const note = (orders: FoodOrder[]) => {
  const notes = orders.map(({ id, billCode, billDate = serverTime().toISOString() }) => ({
    id,
    billCode,
    billDate,
    counterId: till().counterId,
    askedAt: serverTime().getTime(),
    isTaken: noteOf(id)?.isTaken,
    wasTried: !!noteOf(id),
  }))
  crossOut(orders.map(({ id }) => id))
  saveOwed([...owed(), ...notes])
  return owedPapers.written()
}
/** After an earlier try without an answer, a refusal may mean that the order is accepted: its note stays for `settle`. */
const crossOutRefused = (ids: number[]) => crossOut(ids.filter((id) => !noteOf(id)?.wasTried))
/** Notes which of the requested orders were accepted, in this sequence. */
function noteTaken(requestedIds: number[], takenIds: number[]) {
  const notes = takenIds.flatMap((id) => noteOf(id) ?? [])
  crossOut(takenIds)
  crossOutRefused(requestedIds)
  saveOwed([...owed(), ...notes.map((one) => ({ ...one, isTaken: true }))])
}

/** Orders that are being processed on this device. */
const workByOrderId = new Map<number, Promise<unknown>>()
async function alone<T>(ids: number[], work: () => Promise<T>) {
  const running = work()
  ids.forEach((id) => workByOrderId.set(id, running))
  try {
    return await running
  } finally {
    ids.forEach((id) => workByOrderId.delete(id))
  }
}

async function stateOf({ billCode, billDate }: Pick<FoodOrder, 'billCode' | 'billDate'>) {
  const { items } = await askOrders({ saleTypeId: 402, billCode, salesTime: billDate }, {}, briefly)
  return items?.find((order) => order.billCode === billCode)?.saleTypeId
}

/** Informs the guest and the kitchen that an order was accepted. */
async function serve({ id, isTaken }: Pick<OwedPapers, 'id' | 'isTaken'>, nameField?: 'skuName') {
  const [order, papers] = await Promise.all([GetOrderPrintValue(id), POSCounterPrintList.known()])
  // Otherwise a colleague was faster, and has printed it.
  if (isTaken || !Number(order.printCount)) {
    // From now on this device has printed it: if the app is killed here, it is printed again.
    noteTaken([id], [id])
    notifyGuest(order, 'receiveMsgTemplate', nameField).catch(() => {})
    await printOrderPapers(order, papers)
  }
  crossOut([id])
}

/** Finishes a noted order, which a busy back end may still accept for a while. Returns whether it was accepted. */
async function settle(order: OwedPapers) {
  const state = order.isTaken ? 403 : await stateOf(order)
  if (state !== 403) {
    if (state !== 402 || !mayStillArrive(order.askedAt ?? 0)) crossOut([order.id])
    return false
  }
  await serve(order)
  return true
}

const aDay = 86_400_000

/** The accepted orders whose papers can't be made yet: the till names them until the kitchen has them. */
export const ordersWithoutPapers = shallowRef<string[]>([])
function noteStuck(billCode: string, error?: Error) {
  const otherCodes = ordersWithoutPapers.value.filter((other) => other !== billCode)
  if (error && otherCodes.length === ordersWithoutPapers.value.length) console.warn(billCode, error)
  if (error || otherCodes.length < ordersWithoutPapers.value.length)
    ordersWithoutPapers.value = error ? [...otherCodes, billCode] : otherCodes
}

/** Finishes the remaining notes one after the other. One that fails doesn't block the others. */
async function settleAll() {
  saveOwed(owed().filter(({ billDate }) => serverTime().getTime() - readDate(billDate).getTime() < aDay))
  const owedCodes = owed().map(({ billCode }) => billCode)
  if (ordersWithoutPapers.value.some((code) => !owedCodes.includes(code)))
    ordersWithoutPapers.value = ordersWithoutPapers.value.filter((code) => owedCodes.includes(code))
  for (const { id } of owed()) {
    // A tap may have finished this order while the one before was under way.
    const order = noteOf(id)
    if (order?.counterId !== till().counterId || workByOrderId.has(id)) continue
    await alone([id], () => settle(order)).then(
      () => noteStuck(order.billCode),
      (error: Error) => noteStuck(order.billCode, error),
    )
  }
}

let round: Promise<void> | undefined
/** Makes the papers that are owed. A till that is opened anew waits for the round that is under way: else both print. */
export const servePapers = () => (round ??= settleAll().finally(() => (round = undefined)))

/** Accepts all of them at once. Their papers follow with `servePapers`. */
export async function takeAll(orders: FoodOrder[]) {
  const freeOrders = orders.filter(({ id }) => !workByOrderId.has(id))
  const posOrderIds = freeOrders.map(({ id }) => id)
  const { ouId, shopId, counterId } = till()
  await alone(posOrderIds, async () => {
    await note(freeOrders)
    try {
      const takenIds = await call.post<number[] | null>(
        'retailPort',
        'SdPosOrder/BatchUpdateQrFoodStatus',
        { posOrderIds, shopId, counterId, ouId, assigneeTerm: 1 },
        { quiet: true },
      )
      noteTaken(posOrderIds, takenIds ?? [])
    } catch (error) {
      if (!mayBeDone(error)) crossOutRefused(posOrderIds)
      throw error
    }
  })
}

/** Changes an order's state. The back end looks for the order on its own day. */
const UpdateQrFoodStatus = ({ id, shopID, ouID, billCode, billDate }: FoodOrder, status: OrderState) =>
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
      ...dayOf(billDate || shownOrders.value.salesTime),
      assigneeTerm: 1,
    },
    { quiet: true },
  )

/** The order stays accepted even when the next steps fail. Returns why they have to wait. */
const following = (work: Promise<unknown>) =>
  work.then(
    () => undefined,
    (error: Error) => error.message,
  )

/** Accepts an order by hand; throws when that fails. Returns why its papers have to wait, if they do. */
export async function takeOrder(order: FoodOrder): Promise<string | undefined> {
  const { id } = order
  while (workByOrderId.has(id)) {
    // A second tap, or the till is looking for the answer to an earlier one.
    await workByOrderId.get(id)!.catch(() => {})
    if ((await stateOf(order)) !== 402) return
  }
  return alone([id], async () => {
    await note([order])
    try {
      // With `isTaken` only its papers are missing.
      if (!noteOf(id)?.isTaken) await UpdateQrFoodStatus(order, 403)
    } catch (error) {
      if (!mayBeDone(error)) crossOutRefused([id])
      const left = noteOf(id)
      if (left && (await settle(left))) return
      throw error
    }
    noteTaken([id], [id])
    return following(serve({ id, isTaken: true }, 'skuName'))
  })
}

/** Marks an order as ready; throws when that fails. Returns why the guest can't be informed, if so. */
export async function finishOrder(order: FoodOrder): Promise<string | undefined> {
  try {
    await UpdateQrFoodStatus(order, 404)
  } catch (error) {
    // It may be this till's own earlier try that has finished the order: better the guest is called twice than never.
    if ((await stateOf(order).catch(() => undefined)) !== 404) throw error
  }
  return following(
    GetOrderPrintValue(order.id).then((found) => void notifyGuest(found, 'prepareMsgTemplate').catch(() => {})),
  )
}
