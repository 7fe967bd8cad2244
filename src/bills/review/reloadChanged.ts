import { refreshSet } from '@/changes'
import { events } from '@/platform'
import type { OpenBill } from '../questions/keys'
import type { Bill } from '../bill/kind'

/** Reloads an open bill that the back end has changed. If that fails, the bill stays closed until the user retries. */
export async function reloadChanged(bill: OpenBill & Pick<Bill, 'loadData' | 'failed'>, load = () => bill.loadData()) {
  refreshSet()
  events.emit('billChanged', bill)
  if (!(await load())) bill.failed = true
}
