import { onScopeDispose, watch } from 'vue'
import { storage, type StorageKeys } from '../storage'

/**
 * Keeps what a page holds under `key` for as long as the page is open, and answers what was there: only a reload can
 * have left it. The page must place the key in "session".
 */
export function keepOverReload<K extends keyof StorageKeys>(key: K, held: () => StorageKeys[K] | undefined): StorageKeys[K] | undefined {
  const left = storage.get(key)
  watch(held, (value) => storage.set(key, value))
  onScopeDispose(() => storage.remove(key))
  return left
}
