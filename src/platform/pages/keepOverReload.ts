import { onScopeDispose, watch } from 'vue'
import { storage, type StorageKeys } from '../storage'
import type { Stored } from '../stored'

/**
 * Keeps what a page holds for as long as the page is open, and answers what was there. In "session" only a reload can have
 * left it, in "large" a closed window too.
 */
export function keepOverReload<T>(kept: Stored<T>, held: () => NoInfer<T> | undefined): T | undefined
/** The old way, for keys that are not yet declared with `stored`. */
export function keepOverReload<K extends keyof StorageKeys>(key: K, held: () => StorageKeys[K] | undefined): StorageKeys[K] | undefined
export function keepOverReload(kept: Stored<unknown> | string, held: () => unknown) {
  const key = kept as keyof StorageKeys
  const { get, set, remove } = typeof kept === 'object' ? kept : { get: () => storage.get(key), set: (value: unknown) => storage.set(key, value as never), remove: () => storage.remove(key) }
  const left = get()
  watch(held, (value) => set(value))
  onScopeDispose(remove)
  return left
}
