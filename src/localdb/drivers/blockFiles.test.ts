// @vitest-environment node
import { beforeEach, expect, test, vi } from 'vitest'
import { loadSqlite } from '#test/localDatabase'
import type { Driver } from './driver'

/** The browser's cache storage. */
class Disk {
  /** Undefined when the browser has deleted them. */
  entries?: Map<string, Blob>
  /** The space for one more entry, in bytes. */
  room = Infinity

  has = async () => !!this.entries

  async open() {
    const entries = (this.entries ??= new Map<string, Blob>())
    return {
      keys: async () => [...entries.keys()].map((url) => ({ url })),
      match: async (url: string) => entries.has(url) && new Response(entries.get(url)),
      delete: async (request: Request | string) => entries.delete(typeof request === 'string' ? request : request.url),
      put: async (url: string, response: Response) => {
        const content = await response.blob()
        // A refused entry may be stored nevertheless.
        entries.set(url, content)
        if (content.size > this.room) throw new DOMException('', 'QuotaExceededError')
      },
    }
  }
}

let disk: Disk
let isLocked: boolean
const locks = {
  query: async () => ({ held: isLocked ? [{ name: 'localdb' }] : [] }),
  request: (_: string, { signal }: { signal: AbortSignal }, hold: () => Promise<void>) =>
    new Promise<void>((resolve, reject) => {
      signal.onabort = reject
      if (isLocked) return
      isLocked = true
      void hold().then(() => {
        isLocked = false
        resolve()
      })
    }),
}

/** A worker that has just been started. */
async function openWindow(): Promise<Driver> {
  vi.resetModules()
  const [{ onBlocks }, { sqliteOnFiles }] = [await import('./blockFiles'), await import('./sqlite')]
  return onBlocks(sqliteOnFiles(loadSqlite, 0))
}

beforeEach(() => {
  disk = new Disk()
  isLocked = false
  vi.stubGlobal('caches', disk)
  vi.stubGlobal('navigator', { storage: {}, locks })
})

const file = 'counts.db'

/** Adds a large piece. After a few of them SQLite begins its log anew. */
const add = (window: Driver, piece: number) =>
  window.run(file, [{ sql: 'INSERT INTO piece VALUES (?, ?)', values: [`${piece}`, 'x'.repeat(3_000_000)] }])
const pieces = async (window: Driver) =>
  (await window.run(file, [{ sql: 'SELECT n FROM piece' }]))[0].map(({ n }) => Number(n))

/** `add` scans a piece; `lose`: the browser deletes all it has stored, as it may with a full disk; `tight`: it has room for a few. */
const rooms: Record<string, number> = { full: 0, tight: 15_000_000, free: Infinity }
const stories = [
  'add add full add add free add',
  'add full add close add free add',
  'add full close free add',
  'add add add add add add tight add add add add add add add',
  'add lose add',
  'add lose close',
  'add lose full add free close',
  'add lose full add close free add',
]
test.each(stories)(
  'after "%s" and a crash, the database has exactly the rows that were reported as stored',
  async (story) => {
    const window = await openWindow()
    for (const name of ['other.db', 'copy.db', file]) await window.run(name, [{ sql: 'CREATE TABLE piece (n, name)' }])
    const stored: number[] = []
    for (const [piece, step] of story.split(' ').entries()) {
      if (step === 'lose') disk.entries = undefined
      if (step in rooms) disk.room = rooms[step]
      if (step === 'close') await window.close(file)
      if (step === 'add') {
        const answer = await add(window, piece).then(
          () => 'stored',
          ({ code }) => code,
        )
        expect(answer).toBe(!disk.room ? 'full' : 'stored')
        if (answer === 'stored') stored.push(piece)
      }
      expect(await pieces(window)).toEqual(stored)
      // `keep` returns false if only the app still has the data, so that the app can warn about it.
      if (!disk.room) expect(await window.keep!()).toBe(!!disk.entries?.size)
    }
    isLocked = false
    expect(await pieces(await openWindow())).toEqual(stored)
  },
)

test('after a power cut during a write, the database goes on with what it had before', async () => {
  const window = await openWindow()
  await window.run(file, [{ sql: 'CREATE TABLE piece (n, name)' }])
  for (const piece of [1, 2, 3]) await add(window, piece)
  const [url, content] = [...disk.entries!].at(-1)!
  disk.entries!.set(url, content.slice(0, -1000))
  isLocked = false
  const next = await openWindow()
  expect(await pieces(next)).toEqual([1, 2])
  await add(next, 4)
  isLocked = false
  expect(await pieces(await openWindow())).toEqual([1, 2, 4])
})

test('no row is lost when a read fails once while the database opens', async () => {
  const window = await openWindow()
  await window.run(file, [{ sql: 'CREATE TABLE piece (n, name)' }])
  for (const piece of [1, 2]) await add(window, piece)
  isLocked = false
  const cache = await disk.open()
  const match = vi.fn(cache.match).mockRejectedValueOnce(new Error('out of memory'))
  vi.spyOn(disk, 'open').mockResolvedValueOnce({ ...cache, match })
  expect(await pieces(await openWindow())).toEqual([1, 2])
})

test('another window can open the database once this one has closed it', async () => {
  const window = await openWindow()
  await window.run(file, [{ sql: 'CREATE TABLE piece (n, name)' }])
  await add(window, 1)
  const other = await openWindow()
  await expect(pieces(other)).rejects.toMatchObject({ code: 'elsewhere' })
  await window.close(file)
  expect(await pieces(other)).toEqual([1])
})

test('an updated browser keeps the device’s block files, or uses its own files if there are none', async () => {
  const { needsBlocks } = await import('./blockFiles')
  vi.stubGlobal('FileSystemSyncAccessHandle', { prototype: { close: async () => {} } })
  expect(await needsBlocks()).toBe(true)
  const close = () => {
    throw new TypeError('Illegal invocation')
  }
  vi.stubGlobal('FileSystemSyncAccessHandle', { prototype: { close } })
  expect(await needsBlocks()).toBe(false)
  const getDirectory = () => Promise.reject(new DOMException('', 'SecurityError'))
  vi.stubGlobal('navigator', { storage: { getDirectory }, locks })
  expect(await needsBlocks()).toBe(true)
  await (await openWindow()).size(file)
  expect(await needsBlocks()).toBe(true)
})
