// @vitest-environment node
import { beforeEach, expect, test, vi } from 'vitest'
import { loadSqlite } from '#test/localDatabase'
import type { Driver } from './driver'

/** The browser's IndexedDB. */
class Disk {
  /** By the text of their keys; none when the browser has deleted them. */
  rows?: Map<string, unknown>
  isFull = false

  private table(rows: Map<string, unknown>, end: (error?: Error) => void) {
    const changes: (() => void)[] = []
    setTimeout(() => {
      if (this.isFull && changes.length) return end(new DOMException('', 'QuotaExceededError'))
      for (const change of changes) change()
      end()
    })
    return {
      put: (value: unknown, key: unknown) => changes.push(() => rows.set(JSON.stringify(key), structuredClone(value))),
      delete: (key: unknown) => changes.push(() => rows.delete(JSON.stringify(key))),
      openCursor() {
        const left = [...rows]
        const cursor = { result: null as object | null, onsuccess: () => {} }
        const next = () =>
          queueMicrotask(() => {
            const row = left.shift()
            cursor.result = row ? { key: JSON.parse(row[0]), value: row[1], continue: next } : null
            cursor.onsuccess()
          })
        next()
        return cursor
      },
    }
  }

  databases = async () => (this.rows ? [{ name: 'localdb' }] : [])

  open() {
    const rows = this.rows ?? new Map()
    const opened = () => {
      this.rows = rows
      request.onsuccess()
    }
    const transaction = () => {
      const own = { error: {}, oncomplete: () => {}, onabort: () => {} }
      const table = this.table(rows, (error) => (error ? own.onabort() : own.oncomplete()))
      return Object.assign(own, { objectStore: () => table })
    }
    const createObjectStore = () => this.table(rows, (error) => (error ? request.onerror() : opened()))
    const request = {
      result: { transaction, createObjectStore, close: () => {} },
      error: {},
      onupgradeneeded: () => {},
      onsuccess: () => {},
      onerror: () => {},
    }
    setTimeout(() => (this.rows ? opened() : request.onupgradeneeded()))
    return request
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
  vi.stubGlobal('indexedDB', disk)
  vi.stubGlobal('navigator', { storage: {}, locks })
})

const file = 'counts.db'

/** A large one: after a few of them SQLite begins its log anew. */
const add = (window: Driver, piece: number) =>
  window.run(file, [{ sql: 'INSERT INTO piece VALUES (?, ?)', values: [`${piece}`, 'x'.repeat(3_000_000)] }])
const pieces = async (window: Driver) =>
  (await window.run(file, [{ sql: 'SELECT n FROM piece' }]))[0].map(({ n }) => Number(n))

/** `add` scans a piece; `lose`: the browser deletes all it has stored, as it may with a full disk. */
const stories = [
  'add add full add add free add',
  'add full add close add free add',
  'add full close free add',
  'add lose add',
  'add lose close',
  'add lose full add free close',
  'add lose full add close free add',
]
test.each(stories)(
  'each piece that was answered as stored is there, and no other: %s, and the device dies',
  async (story) => {
    const window = await openWindow()
    for (const name of ['other.db', 'copy.db', file]) await window.run(name, [{ sql: 'CREATE TABLE piece (n, name)' }])
    const stored: number[] = []
    for (const [piece, step] of story.split(' ').entries()) {
      if (step === 'lose') disk.rows = undefined
      if (step === 'full' || step === 'free') disk.isFull = step === 'full'
      if (step === 'close') await window.close(file)
      if (step === 'add') {
        const answer = await add(window, piece).then(
          () => 'stored',
          ({ code }) => code,
        )
        expect(answer).toBe(disk.isFull ? 'full' : 'stored')
        if (answer === 'stored') stored.push(piece)
      }
      expect(await pieces(window)).toEqual(stored)
      // The app warns of what only it still has.
      if (disk.isFull) expect(await window.keep!()).toBe(!!disk.rows)
    }
    isLocked = false
    expect(await pieces(await openWindow())).toEqual(stored)
  },
)

test('another window can have the files once this one has closed them', async () => {
  const window = await openWindow()
  await window.run(file, [{ sql: 'CREATE TABLE piece (n, name)' }])
  await add(window, 1)
  const other = await openWindow()
  await expect(pieces(other)).rejects.toMatchObject({ code: 'elsewhere' })
  await window.close(file)
  expect(await pieces(other)).toEqual([1])
})

test('a browser that has learnt to offer such files goes on with these, and with its own where there are none', async () => {
  const { needsBlocks } = await import('./blockFiles')
  vi.stubGlobal('FileSystemSyncAccessHandle', { prototype: { close: async () => {} } })
  expect(await needsBlocks()).toBe(true)
  const close = () => {
    throw new TypeError('Illegal invocation')
  }
  vi.stubGlobal('FileSystemSyncAccessHandle', { prototype: { close } })
  expect(await needsBlocks()).toBe(false)
  await (await openWindow()).size(file)
  expect(await needsBlocks()).toBe(true)
})
