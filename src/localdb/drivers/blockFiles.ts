import { takeWindowLock } from '@/platform/takeWindowLock'
import { BlockFile, blockSize } from './blockFile'
import { callOf, DbError, driverFrom, inTurn, type Call, type Driver, type Statement } from './driver'

/*
 * Files for browsers that have none which SQLite can use: Chrome before 108, on Android before 109. They lie in this worker's memory,
 * and SQLite's library finds them where it looks for the browser's own. What a call changes goes into the browser's cache storage as
 * one entry, which is there as a whole or not at all. IndexedDB won't do: after a full disk, these browsers lose all that is in there.
 */

/** Of the cache, and of the lock of the window that has the files open. */
const name = 'localdb'
const addressOf = (entry: number) => `/${name}/${entry}`
const numberOf = ({ url }: Request) => Number(url.split('/').pop())

/** This window's files, as long as one of them is open or may only be here: no other window can have them then. */
let held: { files: Map<string, BlockFile>; letGo: () => void } | undefined
/** The entries that make up the files, by their numbers: the first one has all blocks, the others what has changed since. */
let entries: number[] = []
/** How many blocks have changed since the first one, or since the disk refused another one like it. */
let changes = 0
/** The highest number that was ever given. */
let last = 0

/** The first line of an entry. Its blocks follow. */
interface Head {
  /** The entries before it. */
  entries: number[]
  changes: number
  files: [path: string, size: number, blocks: number[]][]
}

async function readEntry(cache: Cache, entry: number) {
  const bytes = new Uint8Array(await (await cache.match(addressOf(entry)))!.arrayBuffer())
  const end = bytes.indexOf(10)
  return { head: JSON.parse(new TextDecoder().decode(bytes.subarray(0, end))) as Head, blocks: bytes.subarray(end + 1) }
}

/** The files as they were after this entry. */
async function readAll(cache: Cache, entry: number) {
  const newest = await readEntry(cache, entry)
  const files = new Map<string, BlockFile>()
  entries = [...newest.head.entries, entry]
  for (const one of entries) {
    // Never all at once: a browser that runs out of file handles takes entries for damaged, and deletes them.
    const { head, blocks } = one === entry ? newest : await readEntry(cache, one)
    let at = 0
    for (const [path, size, indexes] of head.files) {
      const file = files.get(path) ?? new BlockFile()
      files.set(path, file)
      file.size = size
      for (const index of indexes) file.changed.set(index, blocks.slice(at, (at += blockSize)))
      file.keep()
    }
    if (at !== blocks.length) throw new Error('incomplete')
  }
  changes = newest.head.changes
  return files
}

async function read() {
  const cache = await caches.open(name)
  const found = (await cache.keys()).map(numberOf).sort((one, other) => other - one)
  last = found[0] ?? 0
  entries = []
  let problem: unknown
  // The newest one twice: a read that fails once would cost the last piece.
  for (const entry of [...found.slice(0, 1), ...found]) {
    try {
      return await readAll(cache, entry)
    } catch (error) {
      // The device has lost its power while this one was written.
      problem ??= error
    }
  }
  if (problem) throw new DbError('damaged', String(problem))
  return new Map<string, BlockFile>()
}

async function take() {
  if (held) return held.files
  const letGo = await takeWindowLock(name)
  // As browsers answer for files of their own.
  if (!letGo) throw new DOMException('', 'NoModificationAllowedError')
  try {
    held = { files: await read(), letGo }
    return held.files
  } catch (error) {
    letGo()
    throw error instanceof DbError ? error : new DbError('full', String(error))
  }
}

/** Stands for all folders: the files of SQLite's library have names of their own. */
const folder = {
  getDirectoryHandle: async () => folder,
  async getFileHandle(path: string) {
    const files = await take()
    if (!files.has(path)) files.set(path, new BlockFile())
    return files.get(path)
  },
  /** Only for the empty file with which the library tries the browser. */
  removeEntry: async (path: string) => void held?.files.delete(path),
  async *[Symbol.asyncIterator]() {
    yield* await take()
  },
}

/** Not all that the newest whole entry replaces: that one gets lost when the device loses its power too early. */
async function removeOld(cache: Cache, first: number) {
  for (const request of await cache.keys()) if (numberOf(request) < first) await cache.delete(request)
}

async function writeEntry(cache: Cache, isLost: boolean) {
  const files = [...held!.files]
  const size = files.reduce((sum, [, file]) => sum + file.size, 0) / blockSize
  const isWhole = isLost || changes > size + 100
  const parts = files.map(([path, file]) => ({ path, size: file.size, blocks: file.blocks(isWhole) }))
  const blocks = parts.flatMap((part) => part.blocks)
  const head: Head = {
    entries: isWhole ? [] : entries,
    changes: isWhole ? 0 : changes + blocks.length,
    files: parts.map((part) => [part.path, part.size, part.blocks.map(([index]) => index)]),
  }
  const content = new Blob([JSON.stringify(head), '\n', ...blocks.map(([, block]) => block)])
  const address = addressOf(++last)
  try {
    await cache.put(address, new Response(content))
  } catch (error) {
    // It may be there nevertheless.
    await cache.delete(address).catch(() => {})
    if (isLost || !isWhole) throw error
    // There may still be room for what has changed.
    changes = 0
    return writeEntry(cache, false)
  }
  for (const [, file] of files) file.keep()
  if (isWhole && entries.length) void removeOld(cache, entries[0]).catch(() => {})
  entries = [...head.entries, last]
  changes = head.changes
}

/** Writes what has changed. Before the files are let go, or when asked, it looks whether the disk still has the others. */
async function store(mustLook: boolean) {
  if (!held) return
  const files = [...held.files]
  const isOpen = files.some(([, file]) => file.isOpen)
  const hasChanged = files.some(([, { changed }]) => changed.size)
  if (mustLook || !isOpen || hasChanged) {
    const cache = await caches.open(name)
    const isLost = !entries.length || !(await cache.match(addressOf(entries[0])))
    if (isLost || hasChanged) await writeEntry(cache, isLost)
  }
  if (isOpen) return
  held.letGo()
  held = undefined
}

/** Takes back what the disk has refused: it must not turn up later. Returns whether there was anything. */
function undo() {
  const { files } = held!
  if (![...files.values()].some(({ changed }) => changed.size)) return false
  for (const [path, file] of files) {
    file.undo()
    file.close()
    if (!file.size) files.delete(path)
  }
  return true
}

/** Whether the browser closes its own files at once, as SQLite needs it. Older ones answer with a promise. */
function closesFiles() {
  const { FileSystemSyncAccessHandle: file } = globalThis as {
    FileSystemSyncAccessHandle?: { prototype: { close: () => Promise<void> } }
  }
  try {
    file?.prototype.close.call(undefined).catch(() => {})
    return false
  } catch {
    return true
  }
}

/** Firefox has no such files in its private windows. */
const refusesFiles = () =>
  navigator.storage.getDirectory?.().then(
    () => false,
    (error: Error) => error.name === 'SecurityError',
  )

/** Whoever has files here goes on with them after an update of the browser. */
export async function needsBlocks() {
  if (!closesFiles()) return true
  try {
    return (await caches.has(name)) || !!(await refusesFiles())
  } catch {
    return false
  }
}

const onlyReads = (call: Call, args: unknown[]) =>
  call === 'run'
    ? (args[1] as Statement[]).every(({ sql }) => sql.startsWith('SELECT '))
    : ['size', 'read', 'close'].includes(call)

/** Gives SQLite these files. What a call has changed is on the disk before its answer. */
export function onBlocks(driver: Driver): Driver {
  Object.assign(globalThis, {
    FileSystemHandle: Object,
    FileSystemDirectoryHandle: Object,
    FileSystemFileHandle: BlockFile,
  })
  Object.assign(navigator.storage, { getDirectory: async () => folder })
  /** The databases that may be open. */
  const used = new Set<string>()
  return inTurn(
    driverFrom(async (call, args) => {
      if (call === 'run') used.add(args[0] as string)
      const answer = callOf(driver, call, args)
      await answer.catch(() => {})
      try {
        await store(call === 'keep')
      } catch (error) {
        if (call === 'keep') return false
        if (undo()) {
          // SQLite still remembers it, also in a database that this call was not about.
          for (const file of used) await driver.close(file)
          // To read a database, SQLite creates its log. What a closed one should have written is still in there.
          if (!onlyReads(call, args)) throw new DbError('full', String(error))
        }
      }
      return answer
    }),
  )
}
