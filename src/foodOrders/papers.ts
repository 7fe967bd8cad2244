import { showError } from '@/api'
import { dateText } from '@/common'
import { PrintExecution, type OrderPrintValue } from '@/print'
import { loadCounterItems, POSCenter, ReturnParameterValue } from '@/pos/counter'
import { countPaper } from '@/pos/orders'
import { till } from '@/pos/sale'

/** The papers that the counter prints, and their printers. A till that has just started may not know them yet. */
export async function counterItems() {
  if (!POSCenter.POSCounterPrintList) await loadCounterItems()
  return POSCenter.POSCounterPrintList
}

const completed = (order: OrderPrintValue): OrderPrintValue => ({
  ...order,
  ouCode: till().ouCode,
  printTime: order.printTime && dateText(String(order.printTime), 'Y-m-d H:i:s'),
})

/** Prints the guest's receipt, the kitchens' tickets and the labels. Resolves when they are in the print queue, which repeats failed ones. */
export function makeSmallTicket(order: OrderPrintValue) {
  const jobs = { item: completed(order), kitchenReceipts: POSCenter.POSCounterPrintList }
  countPaper(order.billCode)
  return PrintExecution({
    PrintingDataForOrderingReceipts: { ...jobs, SD0015: ReturnParameterValue('SD0015') },
    KitchenReceiptData: jobs,
    orderingLabelData: jobs,
  }).catch(showError)
}

/** Prints the labels again. */
export const adhesivePrinting = (order: OrderPrintValue) =>
  PrintExecution({
    orderingLabelData: {
      item: completed(order),
      kitchenReceipts: POSCenter.POSCounterPrintList,
      printSettlement: false,
    },
  })
