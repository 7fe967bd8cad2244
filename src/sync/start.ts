import { session } from '@/api'
import { device, events, storage } from '@/platform'
import { state } from '@/store'

const service = () => import('./service')

/** Downloads go on while the user moves about, so they listen for as long as the app runs. */
export function startSync() {
  events.on('syncData', async (...request) => (await service()).syncData(...request))
  events.on('signedIn', async () => (await service()).dbHandler())

  // After a reload nobody signs in anew.
  if (!session.signedIn.value || storage.get('loginFlag') || !Object.keys(state.downLoadTaskCache.tasks).length) return
  const offer = async () => (await service()).continueSyncData()
  if (device.online) void offer()
  else window.addEventListener('online', offer, { once: true })
}
