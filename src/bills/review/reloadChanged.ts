import { refreshSet } from '@/changes'
import { events } from '@/platform'
import type { OpenBill } from '../questions/keys'
import type { Bill } from '../bill/kind'

/** The back end has changed an open bill: it stays closed until it has been loaded as it is now. */
export async function reloadChanged(bill: OpenBill & Pick<Bill, 'loadData' | 'failed'>, load = () => bill.loadData()) {
  refreshSet()
  events.emit('billChanged', bill)
  if (!(await load())) bill.failed = true
}
