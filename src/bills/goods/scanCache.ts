import { storage } from '@/platform'
import type { ScanRow } from '../keys'

const family = 'unsavedScans:'
storage.place('large', family)
const mostBills = 3

/** A bill's scans that are not saved yet, by its `cachedDataKey`. */
export const unsavedScans = (key: string): ScanRow[] | undefined => storage.get(`unsavedScans:${key}`)?.rows

/** Keeps them until the bill is saved. Those of more than three bills are not kept: the oldest go. */
export function keepScans(key: string, rows: ScanRow[]) {
  storage.set(`unsavedScans:${key}`, { at: Date.now(), rows })
  const ages = storage.largeKeys(family).map((name) => ({ name, at: storage.get(name)!.at }))
  for (const { name } of ages.sort((one, other) => other.at - one.at).slice(mostBills)) storage.remove(name)
}

/** Forgets a bill's unsaved scans: they are saved now, or nobody wants them. */
export const clearCurrentCachedData = (key: string) => storage.remove(`unsavedScans:${key}`)
