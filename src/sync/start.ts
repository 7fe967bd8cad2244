import { session } from '@/api'
import { device, events } from '@/platform'
import { kept, recallDownload, state } from '@/store'

const service = () => import('./service')

async function offer(): Promise<void> {
  if (!Object.keys(state.downLoadTaskCache.tasks).length) return
  if (device.online) return (await service()).continueSyncData()
  window.addEventListener('online', offer, { once: true })
}

/** Downloads continue on every page, so these listeners exist as long as the app runs. */
export function startSync() {
  events.on('syncData', async (...request) => (await service()).syncData(...request))
  events.on('signedIn', async () => (await service()).dbHandler())
  // Restores the interrupted download of this group, in place of the last one's.
  events.on('ownerChanged', () => {
    state.downLoadTaskCache.status = 0
    void recallDownload()
  })

  // After a reload there is no new sign-in. The launcher clears this flag.
  const goesOn = session.signedIn.value && !kept.loginFlag.get()
  void recallDownload().then(goesOn ? offer : undefined)
}
