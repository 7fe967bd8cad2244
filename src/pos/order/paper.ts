import { call } from '@/api'
import { PrintExecution, type OrderPrintValue } from '@/print'
import { ReturnParameterValue } from '../parameters'

/** Prints an order's receipt, and counts it. Throws in words for the cashier. */
export async function printOrder(id: number, printSettlement: boolean) {
  const item = await call.get<OrderPrintValue>('retailPort', 'SdPosOrder/GetOrderPrintValue', { Id: id, BillType: 0 }, { quiet: true })
  // The count rises even if the paper gets stuck: whoever prints again shows on it.
  if (!printSettlement) void call.put('retailPort', `SdPosOrder/UpdateOrderPrintCount?BillCode=${encodeURIComponent(item.billCode)}`, undefined, { quiet: true }).catch(() => {})
  await PrintExecution({ PrintingDataForReceipts: { item, printSettlement, SD0015: ReturnParameterValue('SD0015') } })
}
