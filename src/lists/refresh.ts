import { events, stored, usePage } from '@/platform'

/** A record has changed: the next list that is seen loads anew. */
export const refreshStatus = stored<boolean>('refreshStatus', { in: 'session', until: 'signOut' })

/** Tells the lists that a record has changed. */
export function refreshSet() {
  refreshStatus.set(true)
  events.emit('refreshStatus')
}

/** For a list: loads anew, once, after records have changed. */
export function onRefresh(reload: () => unknown) {
  const { onShow, shown } = usePage()
  const check = () => void (refreshStatus.take() && reload())
  onShow(check)
  events.on('refreshStatus', () => shown.value && check())
}
