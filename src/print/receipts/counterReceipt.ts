import type { PrintValues } from '../paper/template'
import { counterPapers, type CounterPrintItem } from './counterItems'
import { checkPrinter, checkTemplate, printError } from './faults'
import { queueReceipt } from './queueReceipt'
import { completed, type OrderPrintValue } from './printValues'
import { withQrCodes } from './qrCodes'

export interface CounterReceipt<Values = OrderPrintValue> {
  item: Values
  /** The papers that the counter prints, and their printers. */
  kitchenReceipts: CounterPrintItem[]
  SD0015?: string | number
}

function settingsFor(items: CounterPrintItem[], templateType: number) {
  const counterItem = items.find((item) => item.templateType === templateType)
  if (!counterItem) throw printError('settings')
  const [printerType, ip] = [counterItem.appPrintType ?? 0, counterItem.appPrintPort ?? '']
  checkPrinter(printerType, ip)
  checkTemplate(
    printerType,
    counterItem.basShiftPrintTemplateDtlDto?.length ? counterItem : undefined,
    counterItem.appPcContext,
  )
  return {
    printerType,
    ip,
    copies: counterItem.printCount || 1,
    template: counterItem,
    pcTemplate: counterItem.appPcContext,
  }
}

/** The receipt of food that was ordered by phone. */
export async function PrintingOfOrderingReceipts({ item, kitchenReceipts, SD0015 = '' }: CounterReceipt) {
  const settings = settingsFor(kitchenReceipts, counterPapers.orderedFood)
  queueReceipt({ ...settings, kind: 'sale', values: await withQrCodes(completed(item), settings.template, SD0015) })
}

/** Prints the takings of a till as a list. */
export function PrintingOfOrderingListReceipts({ item, kitchenReceipts }: CounterReceipt<PrintValues>) {
  queueReceipt({ ...settingsFor(kitchenReceipts, counterPapers.list), kind: 'list', values: item })
}
