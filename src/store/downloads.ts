import { storage, stored } from '@/platform'
import type { DownloadTasks } from './kept'
import { state } from './state'

/*
 * The progress is saved with each page, as a "large" value: the browser may write localStorage to the disk up to a minute
 * late, and after a crash the app would not know about its download.
 */
export const keptDownload = stored<DownloadTasks>('downLoadTaskCache', { in: 'large', until: 'removed' })

/** Restores the progress from before the app was closed. A download that was running then is marked as stopped. */
export async function recallDownload() {
  await storage.ready()
  const left = keptDownload.get()
  if (left) Object.assign(state.downLoadTaskCache, left, left.status === 1 && { status: 0 })
}
