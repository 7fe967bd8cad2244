import { call, rowsFrom } from '@/api'
import type { CounterPrintItem } from '@/print'
import { till } from '../sale/sale'
import { briefly, learnt } from './learnt'

/** What the counter prints beside receipts, such as the kitchens' tickets and the labels, and on which printers. */
export const POSCounterPrintList = learnt(async () =>
  rowsFrom<CounterPrintItem>(
    await call.get('basicPort', 'SdCounter/GetCounterPrintList', { CounterId: till().counterId }, briefly),
  ),
)
