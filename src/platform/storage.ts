import { largeValues } from './largeValues'
import { declare, endSignIn, read, remove as forget, termsOf as declaredFor, watchOtherWindows, write, type Terms } from './stored'

/**
 * The old way to keep values, which goes: declare new ones with `stored`.
 * What each key holds. Whoever owns a key declares it in a `keys.ts`:
 * `declare module '@/platform/storage' { interface StorageKeys { token: string } }`
 */
export interface StorageKeys {}

/** A key without a handle lives in "local" until its owner says otherwise. */
const termsOf = (name: string): Terms => declaredFor(name) ?? { in: 'local', until: 'removed' }

function remove(...keys: string[]) {
  for (const key of keys) {
    forget(key, termsOf(key))
    // After a reload its owner may not have been loaded yet, and so not have said where it lives.
    if (!declaredFor(key)) sessionStorage.removeItem(key)
  }
}

/** Every value is kept as JSON under its key's own name, so what is read is always a copy. */
export const storage = {
  get<K extends keyof StorageKeys>(key: K): StorageKeys[K] | undefined {
    return read(key, termsOf(key)) as StorageKeys[K] | undefined
  },
  set<K extends keyof StorageKeys>(key: K, value: StorageKeys[K] | undefined) {
    write(key, termsOf(key), value)
  },
  remove(...keys: (keyof StorageKeys)[]) {
    remove(...keys)
  },
  /** Reads a record and removes it: for what one page hands to another. */
  take<K extends keyof StorageKeys>(key: K): StorageKeys[K] | undefined {
    const value = read(key, termsOf(key)) as StorageKeys[K] | undefined
    remove(key)
    return value
  },
  /** The large values of a family, such as "answer:". */
  largeKeys: <P extends `${string}:`>(family: P) => largeValues.keys().filter((key): key is `${P}${string}` => key.startsWith(family)),
  removeLarge(family: `${string}:`) {
    for (const key of storage.largeKeys(family)) largeValues.removeItem(key)
  },
  /** Says where keys live. Without a place they live in "local". */
  place(place: Terms['in'], ...keys: (keyof StorageKeys | `${string}:`)[]) {
    for (const key of keys) declare(key, { in: place, until: 'removed' })
  },
  watchOtherWindows,
  endSignIn,
  /** Large values can be read once this has settled. */
  ready: () => largeValues.load(),
}
