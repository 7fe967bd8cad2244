import { events, storage, usePage } from '@/platform'

storage.place('session', 'refreshStatus')

/** Tells the lists that a record has changed. */
export function refreshSet() {
  storage.set('refreshStatus', true)
  events.emit('refreshStatus')
}

/** For a list: loads anew, once, after records have changed. */
export function onRefresh(reload: () => unknown) {
  const { onShow, shown } = usePage()
  const check = () => void (storage.take('refreshStatus') && reload())
  onShow(check)
  events.on('refreshStatus', () => shown.value && check())
}
