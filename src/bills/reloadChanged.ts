import { refreshSet } from '@/changes'
import type { Bill } from './kind'

/** The back end has changed an open bill: it stays closed until it has been loaded as it is now. */
export async function reloadChanged(bill: Pick<Bill, 'loadData' | 'failed'>, load = () => bill.loadData()) {
  refreshSet()
  if (!(await load())) bill.failed = true
}
