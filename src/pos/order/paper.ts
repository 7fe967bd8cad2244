import { call } from '@/api'
import { events } from '@/platform'
import { PrintExecution, type OrderPrintValue } from '@/print'
import { ReturnParameterValue } from '../parameters'
import { POSCenter } from '../switches'
import { logger } from '../trace'

// Who looks after the tills wants to know which printers fail.
events.on('paperFailed', ({ why, ...paper }) => logger.error(logger.begin('sunmiPrintlogger', paper), why))

/** Prints an order's receipt, and counts it. Throws in words for the cashier. */
export async function printOrder(id: number, printSettlement: boolean) {
  const item = await call.get<OrderPrintValue>('retailPort', 'SdPosOrder/GetOrderPrintValue', { Id: id, BillType: 0 }, { quiet: true })
  // The count rises even if the paper gets stuck: whoever prints again shows on it.
  if (!printSettlement) void call.put('retailPort', `SdPosOrder/UpdateOrderPrintCount?BillCode=${encodeURIComponent(item.billCode)}`, undefined, { quiet: true }).catch(() => {})
  const kitchenReceipts = POSCenter.POSCounterPrintList
  await PrintExecution({
    PrintingDataForReceipts: { item, printSettlement, SD0015: ReturnParameterValue('SD0015') },
    // Whoever asks for a receipt again doesn't want the food twice.
    ...(printSettlement && { KitchenReceiptData: { item, kitchenReceipts, printSettlement }, orderingLabelData: { item, kitchenReceipts, printSettlement } }),
  })
}
