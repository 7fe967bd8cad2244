import type { PrintValues } from '../paper/template'
import { KitchenPrinting, OrderingLabelPrinting, type CounterJobs } from './counterJobs'
import { PrintingOfOrderingListReceipts, PrintingOfOrderingReceipts, type CounterReceipt } from './counterReceipt'
import { printTillReceipt, type TillReceipt } from './tillReceipt'

/** The papers to print for an order. Papers that aren't named here aren't printed. */
export interface PrintRequest {
  PrintingDataForReceipts?: TillReceipt
  PrintingDataForOrderingReceipts?: CounterReceipt
  KitchenReceiptData?: CounterJobs
  orderingLabelData?: CounterJobs
}

/**
 * Prints all papers of an order. Resolves when they are queued. If a paper can't be queued, the others still are, and
 * an error for the cashier is thrown afterwards. Errors at a printer are shown in the queue. Returns how many papers
 * the counter's own printers got.
 */
export async function PrintExecution(request: PrintRequest) {
  const {
    PrintingDataForReceipts: receipt,
    PrintingDataForOrderingReceipts: ordered,
    KitchenReceiptData: kitchen,
    orderingLabelData: labels,
  } = request
  const steps = [
    () => receipt && printTillReceipt(receipt),
    () => ordered && PrintingOfOrderingReceipts(ordered),
    () => kitchen && KitchenPrinting(kitchen),
    () => labels && OrderingLabelPrinting(labels),
  ]
  const failures: unknown[] = []
  let count = 0
  for (const step of steps) {
    try {
      count += Number(await step()) || 0
    } catch (error) {
      failures.push(error)
    }
  }
  if (failures.length) throw failures[0]
  return count
}

/** Prints the list of a till's takings. */
export const PrintListExecution = async (request: { PrintingDataForOrderingReceipts: CounterReceipt<PrintValues> }) =>
  PrintingOfOrderingListReceipts(request.PrintingDataForOrderingReceipts)
