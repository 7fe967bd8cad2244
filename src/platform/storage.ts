import { events } from './events'
import { largeValues } from './largeValues'

/**
 * What each key holds. Whoever owns a key declares it in a `keys.ts`:
 * `declare module '@/platform/storage' { interface StorageKeys { token: string } }`
 */
export interface StorageKeys {}

/**
 * local: outlives the window (sign-in, user, shop, settings).
 * session: handed from one page to the next, or needed by this window's reload.
 * large: can grow; kept in memory and written to IndexedDB behind it.
 */
type Place = 'local' | 'session' | 'large'

const places = new Map<string, Place>()

/** Values that the device refused to store (disk full): they serve until the window closes. */
const unsaved = new Map<string, string>()

/** A key of a family, such as "answer:…", lives where the family does. */
const placeOf = (key: string) => places.get(key) ?? places.get(`${key.split(':')[0]}:`) ?? 'local'

function backing(key: string) {
  const place = placeOf(key)
  if (place === 'large') return largeValues
  return place === 'session' ? sessionStorage : localStorage
}

function read(key: string): unknown {
  const text = unsaved.get(key) ?? backing(key).getItem(key)
  if (text == null) return undefined
  try {
    return JSON.parse(text) ?? undefined
  } catch {
    console.warn(`storage: "${key}" holds no JSON and counts as absent`)
    return undefined
  }
}

function write(key: string, value: unknown) {
  if (value === undefined) return remove(key)
  const text = JSON.stringify(value)
  try {
    backing(key).setItem(key, text)
    unsaved.delete(key)
  } catch (error) {
    unsaved.set(key, text)
    events.emit('storageFull', key, error)
  }
}

function remove(...keys: string[]) {
  for (const key of keys) {
    unsaved.delete(key)
    backing(key).removeItem(key)
    // After a reload its owner may not have been loaded yet, and so not have said where it lives.
    if (!places.has(key)) sessionStorage.removeItem(key)
  }
}

/** Every value is kept as JSON under its key's own name, so what is read is always a copy. */
export const storage = {
  get<K extends keyof StorageKeys>(key: K): StorageKeys[K] | undefined {
    return read(key) as StorageKeys[K] | undefined
  },
  set<K extends keyof StorageKeys>(key: K, value: StorageKeys[K] | undefined) {
    write(key, value)
  },
  remove(...keys: (keyof StorageKeys)[]) {
    remove(...keys)
  },
  /** Reads a record and removes it: for what one page hands to another. */
  take<K extends keyof StorageKeys>(key: K): StorageKeys[K] | undefined {
    const value = read(key) as StorageKeys[K] | undefined
    remove(key)
    return value
  },
  /** The large values of a family, such as "answer:". */
  largeKeys: <P extends `${string}:`>(family: P) => largeValues.keys().filter((key): key is `${P}${string}` => key.startsWith(family)),
  removeLarge(family: `${string}:`) {
    for (const key of storage.largeKeys(family)) largeValues.removeItem(key)
  },
  /** Says where keys live. Without a place they live in "local". */
  place(place: Place, ...keys: (keyof StorageKeys | `${string}:`)[]) {
    for (const key of keys) places.set(key, place)
  },
  /** Calls back when another window of this browser changes one of the keys. */
  watchOtherWindows(keys: (keyof StorageKeys)[], changed: (key: string) => void) {
    const listen = (event: StorageEvent) => {
      if (event.storageArea === localStorage && keys.includes(event.key as keyof StorageKeys)) changed(event.key!)
    }
    window.addEventListener('storage', listen)
    return () => window.removeEventListener('storage', listen)
  },
  /** Large values can be read once this has settled. */
  ready: () => largeValues.load(),
}
