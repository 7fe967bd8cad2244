import { events, stored, usePage } from '@/platform'

/** A record has changed: the next list that is seen loads anew. */
export const refreshStatus = stored<boolean>('refreshStatus', { in: 'session', until: 'signOut' })

/** Tells the lists that a record has changed. */
export function refreshSet() {
  refreshStatus.set(true)
  events.emit('refreshStatus')
}

/**
 * For a list: loads again, once, after records have changed. Every open list notes the change itself, since only one of
 * them can take the flag.
 */
export function onRefresh(reload: () => unknown) {
  const { onShow, isShown } = usePage()
  let isOld = false
  function check() {
    const needsReload = !!refreshStatus.take() || isOld
    isOld = false
    if (needsReload) reload()
  }
  onShow(check)
  events.on('refreshStatus', () => {
    isOld = true
    if (isShown.value) check()
  })
}
