import { events } from './events'

/** Texts that can outgrow localStorage: read and written in memory, saved to IndexedDB when idle or hidden. */
const texts = new Map<string, string>()
const unsaved = new Set<string>()
/** What is on its way to the disk. */
const writing = new Set<string[]>()
let database: Promise<IDBDatabase | undefined> | undefined
let loaded: Promise<void> | undefined
let isLoaded = false
let timer: ReturnType<typeof setTimeout> | undefined

/** Whose values are read and written now. Those of the device's first owner lie under their bare names. */
let owner = ''
/** His name, also where his values bear none. */
let ownerName = ''
const nameFor = (name: string, whose = owner) => (whose ? `@${whose}/${name}` : name)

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
    request.onerror = () => {
      // The next write tries again.
      database = undefined
      resolve(undefined)
    }
  })
}

/** All that is on the disk; nothing when it can't be read. */
async function rowsOnDisk() {
  const db = await (database ??= open())
  return new Promise<Map<string, string> | undefined>((resolve) => {
    if (!db) return resolve(undefined)
    const rows = new Map<string, string>()
    const cursor = db.transaction('texts').objectStore('texts').openCursor()
    cursor.onerror = () => resolve(undefined)
    cursor.onsuccess = () => {
      const row = cursor.result
      if (!row) return resolve(rows)
      rows.set(String(row.key), row.value)
      row.continue()
    }
  })
}

/** What this window has changed, and isn't known to be on the disk. */
const unwritten = () => new Set([...unsaved, ...[...writing].flat()])

/** Reads what the disk has, and what the last page left behind. What was changed here meanwhile is newer. */
async function load() {
  const rows = await rowsOnDisk()
  const own = unwritten()
  for (const key of rows ? texts.keys() : []) if (!rows!.has(key) && !own.has(key)) texts.delete(key)
  for (const [key, text] of rows ?? []) if (!own.has(key)) texts.set(key, text)
  takeOver(own)
}

/**
 * A browser gives up what a page that goes away, by a reload too, still has in its queue for the disk. So the page leaves it in
 * localStorage, which takes it at once: `left:<page>:<key>`, empty for what was removed. The next one takes it over, once: the
 * disk knows from whom, since a killed browser may bring back what was removed from localStorage a minute ago.
 */
const leftBy = /^left:([^:]+):(.*)$/s
const takenOver = 'takenOver'
let leaving: string | undefined

function leave() {
  for (const key of unwritten()) {
    if (key === takenOver) continue
    try {
      localStorage.setItem(`left:${leaving}:${key}`, texts.get(key) ?? '')
    } catch {
      // What is too long for it has only the disk.
    }
  }
}

function takeOver(own: Set<string>) {
  const left = Object.keys(localStorage)
    .sort()
    .flatMap((name) => {
      const [, page, key] = leftBy.exec(name) ?? []
      return page ? [{ name, page, key }] : []
    })
  if (!left.length) return
  const known = JSON.parse(texts.get(takenOver) ?? '[]') as string[]
  for (const { name, page, key } of left) {
    // This page has come back itself, or has changed it since.
    if (known.includes(page) || page === leaving || own.has(key)) continue
    const text = localStorage.getItem(name)
    if (text) texts.set(key, text)
    else texts.delete(key)
    unsaved.add(key)
  }
  texts.set(takenOver, JSON.stringify([...new Set([...known, ...left.map(({ page }) => page)])].slice(-20)))
  unsaved.add(takenOver)
  // What can't be written is left behind again.
  void save().then(() => left.forEach(({ name }) => localStorage.removeItem(name)))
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
  writing.add(keys)
  const store = transaction.objectStore('texts')
  for (const key of keys) {
    const text = texts.get(key)
    if (text === undefined) store.delete(key)
    else store.put(text, key)
  }
  // Without it all writes of a page that is being unloaded are given up, with it those behind the first.
  transaction.commit?.()
  return new Promise<boolean>((resolve) => {
    transaction.oncomplete = () => {
      writing.delete(keys)
      resolve(true)
    }
    transaction.onabort = () => {
      writing.delete(keys)
      for (const key of keys) unsaved.add(key)
      events.emit('storageFull', keys[0], transaction.error)
      resolve(false)
    }
  })
}

function changed(key: string) {
  unsaved.add(key)
  timer ??= setTimeout(save, 500)
  if (leaving) leave()
}

if (typeof document !== 'undefined') {
  document.addEventListener('visibilitychange', () => document.visibilityState === 'hidden' && save())
  // Most is on its way before the page ends. Others still write when they hear this, too.
  window.addEventListener('beforeunload', () => setTimeout(save))
  window.addEventListener('pagehide', () => {
    leaving = `${Date.now()}-${Math.random().toString(36).slice(2)}`
    leave()
    void save()
  })
  // The browser has kept the page whole, and goes on with it.
  window.addEventListener('pageshow', () => {
    if (leaving) takeOver(new Set())
    leaving = undefined
  })
}

/** One owner's values; without a name those of whoever it is by then. */
const valuesOf = (whose?: string) => ({
  getItem: (name: string) => texts.get(nameFor(name, whose)) ?? null,
  setItem(name: string, text: string) {
    texts.set(nameFor(name, whose), text)
    changed(nameFor(name, whose))
  },
  removeItem(name: string) {
    if (texts.delete(nameFor(name, whose))) changed(nameFor(name, whose))
  },
  keys() {
    const begin = nameFor('', whose)
    const own = [...texts.keys()].filter((name) => (begin ? name.startsWith(begin) : !name.startsWith('@')))
    return own.map((name) => name.slice(begin.length))
  },
})

export const largeValues = {
  ...valuesOf(),
  of: valuesOf,
  owner: () => owner,
  ownerName: () => ownerName,
  belongTo(next: string, name = next) {
    ownerName = name
    if (next === owner) return
    owner = next
    events.emit('ownerChanged')
  },
  load: () => (loaded ??= load().finally(() => (isLoaded = true))),
  isLoaded: () => isLoaded,
  /** Another window may have changed them since. */
  readAgain: load,
  save,
}
