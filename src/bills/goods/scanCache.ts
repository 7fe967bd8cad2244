import { storage } from '@/platform'
import type { ScanRow } from '../answers'

declare module '@/platform/storage' {
  interface StorageKeys {
    /** Scans that no bill has saved yet, under the `cachedDataKey` of their bill: at most three, the oldest first. */
    fastInputCachedData: { key: string; data: ScanRow[] }[]
  }
}
storage.place('large', 'fastInputCachedData')

/** Forgets a bill's unsaved scans: they are saved now, or nobody wants them. */
export function clearCurrentCachedData(key: string) {
  const kept = storage.get('fastInputCachedData')?.filter((entry) => entry.key !== key)
  if (kept) storage.set('fastInputCachedData', kept)
}
