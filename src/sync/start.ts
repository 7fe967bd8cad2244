import { session } from '@/api'
import { device, events } from '@/platform'
import { kept, recallDownload, state } from '@/store'

const service = () => import('./service')

async function offer(): Promise<void> {
  if (!Object.keys(state.downLoadTaskCache.tasks).length) return
  if (device.online) return (await service()).continueSyncData()
  window.addEventListener('online', offer, { once: true })
}

/** Downloads go on while the user moves about, so they listen for as long as the app runs. */
export function startSync() {
  events.on('syncData', async (...request) => (await service()).syncData(...request))
  events.on('signedIn', async () => (await service()).dbHandler())
  // What this group has left is still to be gone on with, and not what the last one has.
  events.on('ownerChanged', () => {
    state.downLoadTaskCache.status = 0
    void recallDownload()
  })

  // After a reload nobody signs in anew. The launcher is about to take the flag.
  const goesOn = session.signedIn.value && !kept.loginFlag.get()
  void recallDownload().then(goesOn ? offer : undefined)
}
