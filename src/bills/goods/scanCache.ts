import { storage } from '@/platform'

storage.place('large', 'fastInputCachedData')

/** Forgets a bill's unsaved scans: they are saved now, or nobody wants them. */
export function clearCurrentCachedData(key: string) {
  const kept = storage.get('fastInputCachedData')?.filter((entry) => entry.key !== key)
  if (kept) storage.set('fastInputCachedData', kept)
}
