import { mayBeDone } from '@/changes'
import { serverTime } from '@/common'
import { checkout } from '../sale/checkout'
import { onDisk } from '../sale/onDisk'
import { keepSale } from '../sale/keepSale'
import { order } from '../sale/sale'
import { sale } from '../sale/state'
import { logger } from '../counter/trace'
import { orderCalls } from './addresses'
import { findOrder } from './onDuty'
import { salesOrder, type SalesOrder } from './salesOrder'

/** A number that has no order yet. */
let unused = ''
/** The order with this sale's number: of a sale that was finished, a full disk may have kept the beginning. */
async function madeOrder() {
  const { billCode } = order()
  if (!billCode || billCode === unused) return undefined
  const made = await findOrder(billCode)
  if (!made) unused = billCode
  // The next customer may be served by now.
  return order().billCode === billCode ? made : undefined
}

/** Whether the sale that the device has kept was finished all the same. Then another order under its number would count as made. */
export const isSold = async () => !!(await madeOrder())

/** Goes on with an order that was made before a restart, where a full disk has kept nothing of it. Answers whether there is one. */
export async function takeUpForgotten() {
  const made = checkout.order ? undefined : await madeOrder().catch((): undefined => undefined)
  if (!made) return false
  checkout.order = { sent: await salesOrder(), stage: 'created', id: made.id, wasForgotten: true }
  keepSale()
  return true
}

/** The sale's number, asked for before its order: the same order sent twice is one. A code that was never sent serves the next sale. */
export async function needBillCode() {
  if (!order().billCode || (await isSold())) unused = sale.POSMainTableData.billCode = await orderCalls.billCode()
}

/** Asks whether an order without an answer was made. */
export async function lookForOrder() {
  const underWay = checkout.order!
  const found = await findOrder(underWay.sent.sdPosOrderInputDto.billCode)
  checkout.order = found ? { ...underWay, stage: 'created', id: found.id } : { ...underWay, stage: 'missing' }
  keepSale()
}

/**
 * An order that got lost, as it goes out again. It is the same to its date: the goods left when it was paid, and whoever
 * counted since found them gone. On another day the money of that one is paid in already: then it is today's.
 */
export function sentAgain({ sdPosOrderInputDto: lost, ...sent }: SalesOrder): SalesOrder {
  const now = serverTime()
  const isToday = new Date(String(lost.billDate)).toDateString() === now.toDateString()
  return { ...sent, sdPosOrderInputDto: isToday ? lost : { ...lost, billDate: now.toISOString() } }
}

/**
 * Makes the order. It is noted before it goes out; one without an answer is looked for, and never sent again by itself. A
 * refusal unlocks the sale and is thrown.
 */
export async function confirmCheckout() {
  const trace = logger.begin('结算', { billCode: order().billCode })
  const again = checkout.order
  const sent = again ? sentAgain(again.sent) : await salesOrder()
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
    // The network may be back already. And one that is refused as a double is there: the first sending was late, or the
    // browser has sent it once more when its connection broke.
    const mayBeThere = await lookForOrder().then(
      () => checkout.order?.stage === 'created',
      () => !!again,
    )
    if (!mayBeDone(error) && !mayBeThere) {
      checkout.order = undefined
      keepSale()
      throw error
    }
  }
  keepSale()
}
