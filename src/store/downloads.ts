import { storage } from '@/platform'
import { state } from './state'

/*
 * Where a download stands is written with each page. What the browser keeps in localStorage it writes to the disk up to
 * a minute late when it changes so often: an app that was killed would know nothing of its download.
 */
storage.place('large', 'downLoadTaskCache')

/** Takes over what the run before has left. Nothing is running yet, whatever the app was doing when it ended. */
export async function recallDownload() {
  await storage.ready()
  const left = storage.get('downLoadTaskCache')
  if (left) Object.assign(state.downLoadTaskCache, left, left.status === 1 && { status: 0 })
}
