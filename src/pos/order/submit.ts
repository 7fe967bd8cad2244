import { serverTime } from '@/common'
import { isOpen } from '@/changes'
import { checkout } from '../money/checkout'
import { onDisk } from '../sale/onDisk'
import { keepSale } from '../sale/openSale'
import { order } from '../sale/sale'
import { sale } from '../sale/state'
import { logger } from '../counter/trace'
import { orderCalls } from './addresses'
import { AppQueryOnDuty } from './onDuty'
import { salesOrder, type SalesOrder } from './salesOrder'

/** The sale's number, asked for before its order: the same order sent twice is one. A code that was never sent serves the next sale. */
export async function needBillCode() {
  if (!order().billCode) sale.POSMainTableData.billCode = await orderCalls.billCode()
}

/** Looks for the order of this sale in the back end. */
async function findOrder(billCode: string) {
  const { items } = await AppQueryOnDuty({ billCode }, { quiet: true, timeout: 10_000 })
  return items.find((found) => found.billCode === billCode)
}

/** Asks what became of an order without an answer. */
export async function lookForOrder() {
  const underWay = checkout.order!
  const found = await findOrder(underWay.sent.sdPosOrderInputDto.billCode)
  checkout.order = found ? { ...underWay, stage: 'created', id: found.id } : { ...underWay, stage: 'missing' }
  keepSale()
}

/** It is made now, not when it got lost: its shift may have been handed over in between. */
const sentNow = ({ sdPosOrderInputDto, ...sent }: SalesOrder): SalesOrder => ({
  ...sent,
  sdPosOrderInputDto: { ...sdPosOrderInputDto, billDate: serverTime().toISOString() },
})

/**
 * Makes the order. It is noted before it goes out; one without an answer is looked for, and never sent again by itself.
 * A refusal unlocks the sale and is thrown.
 */
export async function confirmCheckout() {
  const trace = logger.begin('结算', { billCode: order().billCode })
  const again = checkout.order
  const sent = again ? sentNow(again.sent) : await salesOrder()
  checkout.order = { sent, stage: 'sent' }
  keepSale()
  await onDisk()
  try {
    const { id } = await orderCalls.create(sent)
    checkout.order = { sent, stage: 'created', id }
    logger.end(trace)
  } catch (error) {
    logger.error(trace, (error as Error).message)
    if (isOpen(error)) {
      checkout.order = { sent, stage: 'unanswered' }
      keepSale()
      // The network may be back already.
      await lookForOrder().catch(() => {})
    } else if (again && (await findOrder(sent.sdPosOrderInputDto.billCode).catch(() => undefined))) {
      // The first sending was late, and this one is refused as a double.
      await lookForOrder()
    } else {
      checkout.order = undefined
      keepSale()
      throw error
    }
  }
  keepSale()
}
