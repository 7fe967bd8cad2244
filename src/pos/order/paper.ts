import { call } from '@/api'
import { reduce as subtract } from '@/common/posArithmetic'
import { events } from '@/platform'
import { expectReceipt, PrintExecution, type OrderPrintValue } from '@/print'
import { ReturnParameterValue } from '../counter/parameters'
import type { CartLine } from '../sale/sale'
import { POSCenter } from '../counter/switches'
import { logger } from '../counter/trace'
import type { SalesOrder } from './salesOrder'

// Who looks after the tills wants to know which printers fail.
events.on('paperFailed', ({ why, ...paper }) => logger.error(logger.begin('sunmiPrintlogger', paper), why))

/** What the kitchen hasn't had yet, of an order's rows by the lines that they were. */
export function stillToMake(rows: OrderPrintValue['detailList'], lines: Pick<CartLine, 'seq' | 'placedQty'>[]) {
  const placed = new Map(lines.map(({ seq, placedQty = 0 }) => [seq, placedQty]))
  return rows
    .map((row) => ({ ...row, qty: subtract(Number(row.qty), placed.get(Number(row.seq)) ?? 0) }))
    .filter(({ qty }) => qty)
}

function forKitchen(item: OrderPrintValue, lines: CartLine[]) {
  const jobs = {
    item: { ...item, detailList: stillToMake(item.detailList, lines) },
    kitchenReceipts: POSCenter.POSCounterPrintList,
    printSettlement: true,
  }
  return { KitchenReceiptData: jobs, orderingLabelData: jobs }
}

/** Lets the kitchen begin on an order that is still open. */
export const printForKitchen = (order: SalesOrder['sdPosOrderInputDto']) => {
  const item = {
    ...order,
    detailList: order.detailList.map((line) => ({ ...line, specValueName: line.skuSpecValue })),
  } as unknown as OrderPrintValue
  return PrintExecution(forKitchen(item, order.detailList))
}

/** The count rises even if the paper gets stuck: whoever prints again shows on it. */
export const countPaper = (billCode: string) =>
  void call
    .put('retailPort', `SdPosOrder/UpdateOrderPrintCount?BillCode=${encodeURIComponent(billCode)}`, undefined, {
      quiet: true,
    })
    .catch(() => {})

/** Prints an order's receipt, and counts it. Throws in words for the cashier. `sold` are its lines as the till sent them. */
export async function printOrder(id: number, printSettlement: boolean, sold: CartLine[] = []) {
  expectReceipt(printSettlement)
  const item = await call.get<OrderPrintValue>(
    'retailPort',
    'SdPosOrder/GetOrderPrintValue',
    { Id: id, BillType: 0 },
    { quiet: true },
  )
  if (!printSettlement) countPaper(item.billCode)
  await PrintExecution({
    PrintingDataForReceipts: { item, printSettlement, SD0015: ReturnParameterValue('SD0015') },
    // Whoever asks for a receipt again doesn't want the food twice.
    ...(printSettlement && forKitchen(item, sold)),
  })
}

export type CounterPaper = 'KitchenReceiptData' | 'orderingLabelData'

/** Prints an order's kitchen tickets or labels once more. Answers how many papers that were. */
export async function printAtCounter(id: number, paper: CounterPaper) {
  const item = await call.get<OrderPrintValue>(
    'retailPort',
    'SdPosOrder/GetOrderPrintValue',
    { Id: id, BillType: 0 },
    { quiet: true },
  )
  return PrintExecution({ [paper]: { item, kitchenReceipts: POSCenter.POSCounterPrintList, printSettlement: false } })
}
