import { call, rowsFrom } from '@/api'
import type { CounterPrintItem } from '@/print'
import { till } from '../sale/sale'
import { POSCenter } from './switches'

/** The kitchens' and the labels' printers. What was known stays when they can't be asked. */
export async function loadCounterItems() {
  POSCenter.POSCounterPrintList = rowsFrom<CounterPrintItem>(
    await call.get('basicPort', 'SdCounter/GetCounterPrintList', { CounterId: till().counterId }, { quiet: true }),
  )
}
