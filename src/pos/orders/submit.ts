import { mayBeDone } from '@/changes'
import { serverTime } from '@/common'
import { checkout } from '../sale/checkout'
import { onDisk } from '../sale/onDisk'
import { keepSale } from '../sale/keepSale'
import { order } from '../sale/sale'
import { sale } from '../sale/state'
import { logger } from '../counter/trace'
import { orderCalls } from './addresses'
import { findOrder } from './orderInquiry'
import { salesOrder, type SalesOrder } from './salesOrder'

/** A number that has no order yet. */
let unusedBillCode = ''
/** The order with this sale's number, if there is one: the sale may be finished, though a full disk has kept only its beginning. */
async function madeOrder() {
  const { billCode } = order()
  if (!billCode || billCode === unusedBillCode) return undefined
  const existingOrder = await findOrder(billCode)
  if (!existingOrder) unusedBillCode = billCode
  // The next customer may be served by now.
  return order().billCode === billCode ? existingOrder : undefined
}

/** Whether an order with the stored sale's number was already made. If so, another order under this number would count as made, too. */
export const isSold = async () => !!(await madeOrder())

/**
 * Continues with an order that was made before a restart, but wasn't stored because the disk was full. Returns whether there
 * is such an order.
 */
export async function resumeForgottenOrder() {
  const made = checkout.order ? undefined : await madeOrder().catch((): undefined => undefined)
  if (!made) return false
  checkout.order = { sent: await salesOrder(), stage: 'created', id: made.id, wasForgotten: true }
  keepSale()
  return true
}

/**
 * The sale's number, requested before the order is sent: so the same order sent twice counts once. A number that was never
 * sent is used for the next sale.
 */
export async function ensureBillCode() {
  if (!order().billCode || (await isSold()))
    unusedBillCode = sale.POSMainTableData.billCode = await orderCalls.billCode()
}

/** Asks whether an order without an answer was made. */
export async function lookForOrder() {
  const underWay = checkout.order!
  const found = await findOrder(underWay.sent.sdPosOrderInputDto.billCode)
  checkout.order = found ? { ...underWay, stage: 'created', id: found.id } : { ...underWay, stage: 'missing' }
  keepSale()
}

/**
 * A lost order as it is sent again. It keeps its date: the goods left the shop then, and later stock counts didn't find them.
 * On another day, the takings of its date are already paid in: then it gets today's date.
 */
export function sentAgain({ sdPosOrderInputDto: lostOrder, ...rest }: SalesOrder): SalesOrder {
  const now = serverTime()
  const isToday = new Date(String(lostOrder.billDate)).toDateString() === now.toDateString()
  return { ...rest, sdPosOrderInputDto: isToday ? lostOrder : { ...lostOrder, billDate: now.toISOString() } }
}

/**
 * Makes the order. It is stored before it is sent; one without an answer is looked up, and never sent again automatically. A
 * refusal unlocks the sale and is thrown.
 */
export async function confirmCheckout() {
  const trace = logger.begin('结算', { billCode: order().billCode })
  const missingOrder = checkout.order
  const sent = missingOrder ? sentAgain(missingOrder.sent) : await salesOrder()
  checkout.order = { sent, stage: 'sent' }
  keepSale()
  await onDisk()
  try {
    // An answer without an order fails here, and the order is looked for.
    const { id } = await orderCalls.create(sent)
    checkout.order = { sent, stage: 'created', id }
    logger.end(trace)
  } catch (error) {
    logger.error(trace, (error as Error).message)
    checkout.order = { sent, stage: 'unanswered' }
    keepSale()
    // The network may be back already. And an order that is refused as a duplicate exists: the first request was late, or the
    // browser has repeated it when its connection broke.
    const mayBeThere = await lookForOrder().then(
      () => checkout.order?.stage === 'created',
      () => !!missingOrder,
    )
    if (!mayBeDone(error) && !mayBeThere) {
      checkout.order = undefined
      keepSale()
      throw error
    }
  }
  keepSale()
}
