import { events } from './events'
import { takeWindowLock } from './takeWindowLock'

/**
 * Texts that can outgrow localStorage. They are used in memory, and saved to IndexedDB when the page is idle or hidden.
 */
const texts = new Map<string, string>()
const unsaved = new Set<string>()
/** The keys that are being written to the disk. */
const writing = new Set<string[]>()
let database: Promise<IDBDatabase | undefined> | undefined
let firstLoad: Promise<void> | undefined
let isLoaded = false
let timer: ReturnType<typeof setTimeout> | undefined

/** The owner whose values are read and written now. Values of the device's first owner have no prefix. */
let owner = ''
/** The owner's name, even if the values have no prefix. */
let ownerName = ''
const nameFor = (name: string, whose = owner) => (whose ? `@${whose}/${name}` : name)

function open(): Promise<IDBDatabase | undefined> {
  return new Promise((resolve) => {
    if (typeof indexedDB === 'undefined') return resolve(undefined)
    // The version must stay 1. With a higher number, an older version of the app couldn't open the database after a
    // rollback, and would begin without its sales.
    const request = indexedDB.open('values', 1)
    request.onupgradeneeded = () => {
      request.result.createObjectStore('texts')
      // The browser has deleted the file, so all values in memory are written to the new one.
      for (const key of texts.keys()) unsaved.add(key)
    }
    request.onsuccess = () => {
      // The browser closes the database after an error, and when it deletes the file.
      request.result.onclose = () => {
        database = undefined
        void save()
      }
      resolve(request.result)
    }
    request.onerror = () => {
      // Lets the next write try again.
      database = undefined
      copyRefused()
      tellFull('values', request.error)
      resolve(undefined)
    }
  })
}

/** Everything on the disk; undefined when it can't be read. */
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

/** Keys that this window has changed and that may not be on the disk yet. */
const unwritten = () => new Set([...unsaved, ...[...writing].flat()])

/** Reads the disk, and what the last page could not save. Newer changes of this window stay. */
async function load() {
  const [rows, living] = await Promise.all([rowsOnDisk(), livingPages()])
  const changedKeys = unwritten()
  for (const key of rows ? texts.keys() : []) if (!rows!.has(key) && !changedKeys.has(key)) texts.delete(key)
  for (const [key, text] of rows ?? []) if (!changedKeys.has(key)) texts.set(key, text)
  takeOver(changedKeys, living)
}

/**
 * When a page is closed or reloaded, the browser may drop its pending writes to IndexedDB, and a full disk refuses them. So the
 * page copies them to localStorage, which saves by itself: `left:<page>:<key>`, empty for a removed value. The next page takes
 * them over and notes which page they came from, since a killed browser may restore entries that were removed from localStorage
 * a minute ago.
 */
const leftBy = /^left:([^:]+):(.*)$/s
const takenOver = 'takenOver'
const newPage = () => `${Date.now()}-${Math.random().toString(36).slice(2)}`
let leavingPage: string | undefined
/**
 * The name under which the page keeps the values that a full disk has refused. While there are any, it holds a window
 * lock of that name.
 */
let pageOfRefused: string | undefined
let windowLock: ReturnType<typeof takeWindowLock> | undefined
const lockName = 'left:'

/**
 * Pages of other windows that are still open and hold refused values. They write these themselves once the disk has
 * room.
 */
async function livingPages() {
  // Waiting for a lock would delay the start.
  const { held = [] } = (await globalThis.navigator?.locks?.query().catch(() => undefined)) ?? {}
  return new Set(held.flatMap(({ name = '' }) => (name.startsWith(lockName) ? [name.slice(lockName.length)] : [])))
}

const copies = () =>
  Object.keys(localStorage)
    .sort()
    .flatMap((name) => {
      const [, page, key] = leftBy.exec(name) ?? []
      return page ? [{ name, page, key }] : []
    })

/** Pages whose copies are no longer valid once this list is on the disk. */
const pagesTakenOver = () => JSON.parse(texts.get(takenOver) ?? '[]') as string[]
function noteTakenOver(pages: string[]) {
  texts.set(takenOver, JSON.stringify([...new Set([...pagesTakenOver(), ...pages])].slice(-50)))
  unsaved.add(takenOver)
}

/** Copies all values that aren't on the disk, and replaces the earlier copies. */
function copyAs(page: string) {
  const earlierCopies = copies().filter((copy) => copy.page !== page && pagesTakenOver().includes(copy.page))
  for (const key of unwritten()) {
    if (key === takenOver) continue
    try {
      localStorage.setItem(`left:${page}:${key}`, texts.get(key) ?? '')
      for (const copy of earlierCopies) if (copy.key === key) localStorage.removeItem(copy.name)
    } catch {
      // The value is too long for localStorage, so only IndexedDB is left.
    }
  }
}

/**
 * Copies of `living` pages are only read, because writing them to the disk would replace newer values of those pages.
 */
function takeOver(changedKeys: Set<string>, living: Set<string>) {
  const allCopies = copies()
  if (!allCopies.length) return
  const takenOverPages = pagesTakenOver()
  for (const { name, page, key } of allCopies) {
    // Taken over already, or changed since.
    if (takenOverPages.includes(page) || page === leavingPage || changedKeys.has(key)) continue
    const text = localStorage.getItem(name)
    if (text) texts.set(key, text)
    else texts.delete(key)
    if (!living.has(page)) unsaved.add(key)
  }
  const endedPages = allCopies.map(({ page }) => page).filter((page) => !living.has(page))
  if (!endedPages.length) return
  noteTakenOver(endedPages)
  void save()
}

/**
 * Copies what a full disk has refused, so that a killed app doesn't lose a payment before the disk has room again. The
 * next write that succeeds removes the copies.
 */
function copyRefused() {
  // A page that is being left has copied everything.
  if (leavingPage || !unwritten().size) return
  pageOfRefused ??= newPage()
  windowLock ??= takeWindowLock(lockName + pageOfRefused)
  noteTakenOver([pageOfRefused])
  copyAs(pageOfRefused)
}

/**
 * iOS may have closed this storage while the app was in the background. In that case the disk isn't full, and the next
 * page takes over the copies.
 */
function tellFull(key: string, error: unknown) {
  if (!/Indexed Database server/.test(String(error))) events.emit('storageFull', key, error)
}

function endLock() {
  void windowLock?.then((end) => end?.())
  windowLock = undefined
}

/** The copies of these pages are now on the disk. */
function removeCopies(pages: string[]) {
  if (pageOfRefused && pages.includes(pageOfRefused)) {
    pageOfRefused = undefined
    endLock()
  }
  for (const { name, page } of copies()) if (pages.includes(page)) localStorage.removeItem(name)
}

/** The result of the last write: writes finish in the order in which they began. */
let lastWrite = Promise.resolve(true)

/** Resolves once everything is on the disk; to false when it can't be. */
async function save() {
  clearTimeout(timer)
  timer = undefined
  const db = await (database ??= open())
  if (!db) return false
  if (unsaved.size) events.emit('savingValues')
  if (unsaved.size) lastWrite = put(db)
  return lastWrite
}

function put(db: IDBDatabase) {
  const transaction = db.transaction('texts', 'readwrite', { durability: 'strict' })
  const keys = [...unsaved]
  const takenOverPages = unsaved.has(takenOver) ? pagesTakenOver() : []
  unsaved.clear()
  writing.add(keys)
  const store = transaction.objectStore('texts')
  for (const key of keys) {
    const text = texts.get(key)
    if (text === undefined) store.delete(key)
    else store.put(text, key)
  }
  // Without an explicit commit the browser drops this and all later writes of a page that is being unloaded.
  transaction.commit?.()
  return new Promise<boolean>((resolve) => {
    transaction.oncomplete = () => {
      writing.delete(keys)
      if (takenOverPages.length) removeCopies(takenOverPages)
      resolve(true)
    }
    transaction.onabort = () => {
      writing.delete(keys)
      for (const key of keys) unsaved.add(key)
      copyRefused()
      tellFull(keys[0], transaction.error)
      resolve(false)
    }
  })
}

function noteChange(key: string) {
  unsaved.add(key)
  timer ??= setTimeout(save, 500)
  if (leavingPage) copyAs(leavingPage)
}

if (typeof document !== 'undefined') {
  document.addEventListener('visibilitychange', () => document.visibilityState === 'hidden' && save())
  // Starts most of the writing before the page ends, after other "beforeunload" listeners have set their values.
  window.addEventListener('beforeunload', () => setTimeout(save))
  window.addEventListener('pagehide', () => {
    leavingPage = newPage()
    copyAs(leavingPage)
    // Otherwise the next page would think that this one is still open.
    endLock()
    void save()
  })
  // The browser restores the page from its back/forward cache, with everything in memory.
  window.addEventListener('pageshow', async () => {
    const restoredPage = leavingPage
    if (!restoredPage) return
    // The page's own copies are no longer valid, even if the page is left again at once.
    noteTakenOver([restoredPage])
    const textsBefore = new Map(texts)
    const living = await livingPages()
    if (leavingPage !== restoredPage) return
    const changedKeys = [...textsBefore.keys(), ...texts.keys()].filter(
      (key) => texts.get(key) !== textsBefore.get(key),
    )
    takeOver(new Set(changedKeys), living)
    leavingPage = undefined
  })
}

/** The values of one owner; without a name, those of the present owner. */
const valuesOf = (whose?: string) => ({
  getItem: (name: string) => texts.get(nameFor(name, whose)) ?? null,
  setItem(name: string, text: string) {
    texts.set(nameFor(name, whose), text)
    noteChange(nameFor(name, whose))
  },
  removeItem(name: string) {
    if (texts.delete(nameFor(name, whose))) noteChange(nameFor(name, whose))
  },
  keys() {
    const prefix = nameFor('', whose)
    const fullNames = [...texts.keys()].filter((name) => (prefix ? name.startsWith(prefix) : !name.startsWith('@')))
    return fullNames.map((name) => name.slice(prefix.length))
  },
})

export const largeValues = {
  ...valuesOf(),
  of: valuesOf,
  owner: () => owner,
  ownerName: () => ownerName,
  belongTo(newOwner: string, name = newOwner) {
    ownerName = name
    if (newOwner === owner) return
    owner = newOwner
    events.emit('ownerChanged')
  },
  load: () => (firstLoad ??= load().finally(() => (isLoaded = true))),
  isLoaded: () => isLoaded,
  /** Another window may have changed the values. */
  readAgain: load,
  save,
}
