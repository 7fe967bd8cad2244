import { storage, stored } from '@/platform'
import type { DownloadTasks } from './kept'
import { state } from './state'

/*
 * Where a download stands is written with each page. What the browser keeps in localStorage it writes to the disk up to
 * a minute late when it changes so often: an app that was killed would know nothing of its download.
 */
export const keptDownload = stored<DownloadTasks>('downLoadTaskCache', { in: 'large', until: 'removed' })

/** Takes over what the run before has left. Nothing is running yet, whatever the app was doing when it ended. */
export async function recallDownload() {
  await storage.ready()
  const left = keptDownload.get()
  if (left) Object.assign(state.downLoadTaskCache, left, left.status === 1 && { status: 0 })
}
