import type { PrintValues } from '../paper/template'
import { KitchenPrinting, OrderingLabelPrinting, type CounterJobs } from './counterJobs'
import { PrintingOfOrderingListReceipts, PrintingOfOrderingReceipts, type CounterReceipt } from './counterReceipt'
import { printTillReceipt, type TillReceipt } from './tillReceipt'

/** The papers to print for an order; one that isn't named isn't printed. */
export interface PrintRequest {
  PrintingDataForReceipts?: TillReceipt
  PrintingDataForOrderingReceipts?: CounterReceipt
  KitchenReceiptData?: CounterJobs
  orderingLabelData?: CounterJobs
}

/**
 * The one way to the till's papers. It ends when all are on their way; throws in words for the cashier when one can't
 * be, and the others come out all the same. What goes wrong at a printer stands in the queue. Answers how many papers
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

/** Prints what a till has taken. */
export const PrintListExecution = async (request: { PrintingDataForOrderingReceipts: CounterReceipt<PrintValues> }) =>
  PrintingOfOrderingListReceipts(request.PrintingDataForOrderingReceipts)
