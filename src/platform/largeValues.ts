import { events } from './events'

/** Texts that can outgrow localStorage: read and written in memory, saved to IndexedDB when idle or hidden. */
const texts = new Map<string, string>()
const unsaved = new Set<string>()
let database: Promise<IDBDatabase | undefined> | undefined
let loaded: Promise<void> | undefined
let isLoaded = false
let timer: ReturnType<typeof setTimeout> | undefined

function open(): Promise<IDBDatabase | undefined> {
  return new Promise((resolve) => {
    if (typeof indexedDB === 'undefined') return resolve(undefined)
    const request = indexedDB.open('values', 1)
    request.onupgradeneeded = () => request.result.createObjectStore('texts')
    request.onsuccess = () => {
      // A browser in trouble may close it; the next write opens it again.
      request.result.onclose = () => (database = undefined)
      resolve(request.result)
    }
    request.onerror = () => resolve(undefined)
  })
}

async function load() {
  const db = await (database ??= open())
  if (!db) return
  await new Promise<void>((resolve) => {
    const cursor = db.transaction('texts').objectStore('texts').openCursor()
    cursor.onerror = () => resolve()
    cursor.onsuccess = () => {
      const row = cursor.result
      if (!row) return resolve()
      const key = String(row.key)
      // What was written while this was loading is newer.
      if (!texts.has(key) && !unsaved.has(key)) texts.set(key, row.value)
      row.continue()
    }
  })
}

/** How the last writing ended, or will: they end in the order in which they began. */
let written = Promise.resolve(true)

/** Settles once all that was set is on the disk; false when it isn't. */
async function save() {
  clearTimeout(timer)
  timer = undefined
  const db = await (database ??= open())
  if (!db) return false
  if (unsaved.size) written = put(db)
  return written
}

function put(db: IDBDatabase) {
  const transaction = db.transaction('texts', 'readwrite', { durability: 'strict' })
  const keys = [...unsaved]
  unsaved.clear()
  const store = transaction.objectStore('texts')
  for (const key of keys) {
    const text = texts.get(key)
    if (text === undefined) store.delete(key)
    else store.put(text, key)
  }
  // Without it the writes of a page that is being unloaded are given up.
  transaction.commit?.()
  return new Promise<boolean>((resolve) => {
    transaction.oncomplete = () => resolve(true)
    transaction.onabort = () => {
      for (const key of keys) unsaved.add(key)
      events.emit('storageFull', keys[0], transaction.error)
      resolve(false)
    }
  })
}

function changed(key: string) {
  unsaved.add(key)
  timer ??= setTimeout(save, 500)
}

if (typeof document !== 'undefined') {
  document.addEventListener('visibilitychange', () => document.visibilityState === 'hidden' && save())
  // A page that is unloaded has no time left when it hears "pagehide". Others still write when they hear this, too.
  window.addEventListener('beforeunload', () => setTimeout(save))
}

export const largeValues = {
  getItem: (key: string) => texts.get(key) ?? null,
  setItem(key: string, text: string) {
    texts.set(key, text)
    changed(key)
  },
  removeItem(key: string) {
    if (texts.delete(key)) changed(key)
  },
  keys: () => [...texts.keys()],
  load: () => (loaded ??= load().finally(() => (isLoaded = true))),
  isLoaded: () => isLoaded,
  save,
}
