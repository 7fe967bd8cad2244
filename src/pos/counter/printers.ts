import { call, rowsFrom } from '@/api'
import { canPrintHere, counterPapers, hasCashDrawer, printerTypes, type CounterPrintItem } from '@/print'
import { till } from '../sale/sale'
import { briefly, learnt } from './learnt'
import { organisationNumber } from './parameters'

/** What the counter prints beside receipts, such as the kitchens' tickets and the labels, and on which printers. */
export const POSCounterPrintList = learnt(async () =>
  rowsFrom<CounterPrintItem>(
    await call.get('basicPort', 'SdCounter/GetCounterPrintList', { CounterId: till().counterId }, briefly),
  ),
)

const forKitchens: number[] = [counterPapers.kitchen, counterPapers.labels]

/** Any phone with the native app has the built-in printer's plug-in, but only a Sunmi till has the printer, and its drawer. */
const hasPrinter = (type: number) => canPrintHere(type) && (type !== printerTypes.builtIn || hasCashDrawer())

/**
 * Whether the kitchens get the tickets of an order that this device places: a phone or an office PC may have none of their
 * printers. A counter whose kitchens need no paper has nothing to print.
 */
export function reachesKitchens(papers: CounterPrintItem[] = POSCounterPrintList.now() ?? []) {
  if (!organisationNumber('SD0163')) return true
  const printers = papers.flatMap(({ templateType, appPrintType }) =>
    forKitchens.includes(templateType) && appPrintType ? appPrintType : [],
  )
  return !printers.length || printers.some(hasPrinter)
}
