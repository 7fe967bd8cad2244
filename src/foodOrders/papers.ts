import { showError } from '@/api'
import { dateText } from '@/common'
import { counterPapers, PrintExecution, type CounterPrintItem, type OrderPrintValue } from '@/print'
import { POSCounterPrintList, ReturnParameterValue } from '@/pos/counter'
import { asCopy, countPaper } from '@/pos/orders'
import { till } from '@/pos/sale'

const completed = (order: OrderPrintValue): OrderPrintValue => ({
  ...order,
  ouCode: till().ouCode,
  printTime: order.printTime && dateText(String(order.printTime), 'Y-m-d H:i:s'),
})

/** Prints the guest's receipt, the kitchens' tickets and the labels. Resolves when they are in the print queue, which repeats failed ones. */
export function printOrderPapers(order: OrderPrintValue, kitchenReceipts: CounterPrintItem[]) {
  const jobs = { item: completed(order), kitchenReceipts }
  countPaper(order.billCode)
  // Not every counter has a paper of its own for these orders.
  const hasReceipt = kitchenReceipts.some(({ templateType }) => templateType === counterPapers.orderedFood)
  return PrintExecution({
    ...(hasReceipt && { PrintingDataForOrderingReceipts: { ...jobs, SD0015: ReturnParameterValue('SD0015') } }),
    KitchenReceiptData: jobs,
    orderingLabelData: jobs,
  }).catch(showError)
}

/** Prints the labels again. */
export const reprintLabels = async (order: OrderPrintValue) =>
  PrintExecution({
    orderingLabelData: {
      item: completed({ ...order, detailList: order.detailList.map(asCopy) }),
      kitchenReceipts: await POSCounterPrintList.known(),
      printSettlement: false,
    },
  })
