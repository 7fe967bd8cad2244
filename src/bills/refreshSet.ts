import { events, storage, usePage } from '@/platform'

declare module '@/platform/events' {
  interface AppEvents {
    /** A bill has changed. The list beside it hears this; one that is covered finds the flag when it is seen again. */
    refreshStatus: []
  }
}

/** Tells the lists that a bill has changed. */
export function refreshSet() {
  storage.set('refreshStatus', true)
  events.emit('refreshStatus')
}

/** For a list: loads anew, once, after bills have changed. */
export function onRefresh(reload: () => unknown) {
  const { onShow, shown } = usePage()
  const check = () => void (storage.take('refreshStatus') && reload())
  onShow(check)
  events.on('refreshStatus', () => shown.value && check())
}
