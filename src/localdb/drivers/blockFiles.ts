import { takeWindowLock } from '@/platform/takeWindowLock'
import { BlockFile, blockSize } from './blockFile'
import { callDriver, DbError, driverFrom, queuedDriver, type Call, type Driver, type Statement } from './driver'

/*
 * Files for browsers that have none which SQLite can use: Chrome before 108 (on Android before 109), and Firefox in its
 * private windows. They are in this worker's memory, where SQLite's library finds them in place of the browser's own.
 * The changes of each call are written to the browser's cache storage as one entry, which is stored completely or not
 * at all. IndexedDB can't be used: after a full disk, these versions of Chrome lose all its data.
 */

/** The name of the cache, and of the lock for the window that has the files open. */
const name = 'localdb'
const addressOf = (entry: number) => `/${name}/${entry}`
const numberOf = ({ url }: Request) => Number(url.split('/').pop())

/**
 * This window's files. They are held as long as one of them is open or may not be on the disk, and no other window can
 * open them meanwhile.
 */
let held: { files: Map<string, BlockFile>; letGo: () => void } | undefined
/** The numbers of the entries that make up the files: the first one has all blocks, the others the changes since. */
let entries: number[] = []
/** How many blocks have changed since the first entry, or since the disk refused to replace it. */
let changes = 0
/** The highest number that was ever given. */
let lastEntry = 0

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
    // One entry at a time, because a browser that runs out of file handles takes entries for damaged, and deletes them.
    const { head, blocks } = one === entry ? newest : await readEntry(cache, one)
    let at = 0
    for (const [path, size, indexes] of head.files) {
      const file = files.get(path) ?? new BlockFile()
      files.set(path, file)
      file.size = size
      for (const index of indexes) file.changedBlocks.set(index, blocks.slice(at, (at += blockSize)))
      file.markStored()
    }
    if (at !== blocks.length) throw new Error('incomplete')
  }
  changes = newest.head.changes
  return files
}

async function read() {
  const cache = await caches.open(name)
  const storedEntries = (await cache.keys()).map(numberOf).sort((one, other) => other - one)
  lastEntry = storedEntries[0] ?? 0
  entries = []
  let problem: unknown
  // Tries the newest entry twice: skipping it after a single failed read would lose the last piece.
  for (const entry of [...storedEntries.slice(0, 1), ...storedEntries]) {
    try {
      return await readAll(cache, entry)
    } catch (error) {
      // The device has lost power while this entry was written.
      problem ??= error
    }
  }
  if (problem) throw new DbError('damaged', String(problem))
  return new Map<string, BlockFile>()
}

async function take() {
  if (held) return held.files
  const letGo = await takeWindowLock(name)
  // The error that browsers throw for their own files.
  if (!letGo) throw new DOMException('', 'NoModificationAllowedError')
  try {
    held = { files: await read(), letGo }
    return held.files
  } catch (error) {
    letGo()
    throw error instanceof DbError ? error : new DbError('full', String(error))
  }
}

/** Stands for all folders, since the names of the library's files are unique. */
const folder = {
  getDirectoryHandle: async () => folder,
  async getFileHandle(path: string) {
    const files = await take()
    if (!files.has(path)) files.set(path, new BlockFile())
    return files.get(path)
  },
  /** Only called for the empty file with which the library tests the browser. */
  removeEntry: async (path: string) => void held?.files.delete(path),
  async *[Symbol.asyncIterator]() {
    yield* await take()
  },
}

/**
 * Removes old entries. Some that the newest complete entry replaces are kept, because the newest entry is lost if the
 * device loses power too early.
 */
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
  const address = addressOf(++lastEntry)
  try {
    await cache.put(address, new Response(content))
  } catch (error) {
    // The entry may have been stored nevertheless.
    await cache.delete(address).catch(() => {})
    if (isLost || !isWhole) throw error
    // There may still be room for the changes alone.
    changes = 0
    return writeEntry(cache, false)
  }
  for (const [, file] of files) file.markStored()
  if (isWhole && entries.length) void removeOld(cache, entries[0]).catch(() => {})
  entries = [...head.entries, lastEntry]
  changes = head.changes
}

/**
 * Writes the changes, or all blocks if the browser has deleted the entries. If nothing has changed, it only looks for
 * the entries before the files are released, or with `mustLook`.
 */
async function store(mustLook: boolean) {
  if (!held) return
  const files = [...held.files]
  const isOpen = files.some(([, file]) => file.isOpen)
  const hasChanged = files.some(([, { changedBlocks }]) => changedBlocks.size)
  if (mustLook || !isOpen || hasChanged) {
    const cache = await caches.open(name)
    const isLost = !entries.length || !(await cache.match(addressOf(entries[0])))
    if (isLost || hasChanged) await writeEntry(cache, isLost)
  }
  if (isOpen) return
  held.letGo()
  held = undefined
}

/** Undoes the changes that the disk has refused, so that they don't turn up later. Returns whether there were any. */
function undo() {
  const { files } = held!
  if (![...files.values()].some(({ changedBlocks }) => changedBlocks.size)) return false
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

/** Whether the browser refuses to store private files, as Firefox does in its private windows. */
const refusesFiles = () =>
  navigator.storage.getDirectory?.().then(
    () => false,
    (error: Error) => error.name === 'SecurityError',
  )

/** Whether to use the files of this module. A device that has some keeps using them after an update of the browser. */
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

/** Makes SQLite use these files. The changes of a call are on the disk before it returns. */
export function onBlocks(driver: Driver): Driver {
  Object.assign(globalThis, {
    FileSystemHandle: Object,
    FileSystemDirectoryHandle: Object,
    FileSystemFileHandle: BlockFile,
  })
  Object.assign(navigator.storage, { getDirectory: async () => folder })
  /** The databases that may be open. */
  const used = new Set<string>()
  return queuedDriver(
    driverFrom(async (call, args) => {
      if (call === 'run') used.add(args[0] as string)
      const answer = callDriver(driver, call, args)
      await answer.catch(() => {})
      try {
        await store(call === 'keep')
      } catch (error) {
        if (call === 'keep') return false
        if (undo()) {
          // SQLite still remembers the undone changes, also in databases that this call didn't use.
          for (const file of used) await driver.close(file)
          // Calls that only read or close lose nothing: SQLite creates its log even to read, and changes that closing
          // should have written are still in there.
          if (!onlyReads(call, args)) throw new DbError('full', String(error))
        }
      }
      return answer
    }),
  )
}
