import { events, storage, usePage } from '@/platform'
import type { Bill } from './kind'

/** Tells the lists that a bill has changed. */
export function refreshSet() {
  storage.set('refreshStatus', true)
  events.emit('refreshStatus')
}

/** The back end has changed an open bill: it stays closed until it has been loaded as it is now. */
export async function reloadChanged(bill: Pick<Bill, 'loadData' | 'failed'>) {
  refreshSet()
  if (!(await bill.loadData())) bill.failed = true
}

/** For a list: loads anew, once, after bills have changed. */
export function onRefresh(reload: () => unknown) {
  const { onShow, shown } = usePage()
  const check = () => void (storage.take('refreshStatus') && reload())
  onShow(check)
  events.on('refreshStatus', () => shown.value && check())
}
