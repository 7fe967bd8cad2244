import type { PrintValues } from '../paper/template'
import { counterPapers, type CounterPrintItem } from './counterItems'
import { checkPrinter, checkTemplate, fault } from './faults'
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
  const found = items.find((item) => item.templateType === templateType)
  if (!found) throw fault('settings')
  const [printerType, ip] = [found.appPrintType ?? 0, found.appPrintPort ?? '']
  checkPrinter(printerType, ip)
  checkTemplate(printerType, found.basShiftPrintTemplateDtlDto?.length ? found : undefined, found.appPcContext)
  return { printerType, ip, copies: found.printCount || 1, template: found, pcTemplate: found.appPcContext }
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
