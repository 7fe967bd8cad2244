import { takeWindowLock } from '@/platform/takeWindowLock'
import { BlockFile, blockSize } from './blockFile'
import { callOf, DbError, driverFrom, inTurn, type Driver } from './driver'

/*
 * Files for browsers that have none which SQLite can use: Chrome before 108, on Android before 109. They lie in this worker's memory,
 * and in blocks in IndexedDB. SQLite's library finds them where it looks for the browser's own.
 */

/** Of the database in IndexedDB, its only table, and the lock of the window that has the files open. */
const name = 'localdb'

/** This window's files, as long as one of them is open or may only be here: no other window can have them then. */
let held: { files: Map<string, BlockFile>; letGo: () => void } | undefined

/** Opened anew for each change: what the browser has deleted meanwhile is written again. */
const openDisk = () =>
  new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open(name, 1)
    request.onupgradeneeded = () => {
      const table = request.result.createObjectStore(name)
      for (const [path, { stored, storedSize }] of held?.files ?? []) {
        stored.forEach((block, index) => table.put(block, [path, index]))
        table.put(storedSize, [path])
      }
    }
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })

/** Does `work` as a whole or not at all. */
async function onDisk(mode: IDBTransactionMode, work: (table: IDBObjectStore) => void) {
  const disk = await openDisk()
  try {
    const transaction = disk.transaction(name, mode, { durability: 'strict' })
    try {
      work(transaction.objectStore(name))
    } catch (error) {
      // Else its first half would stay.
      transaction.abort()
      throw error
    }
    await new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve()
      transaction.onabort = () => reject(transaction.error)
    })
  } finally {
    disk.close()
  }
}

async function read() {
  const files = new Map<string, BlockFile>()
  await onDisk('readonly', (table) => {
    const cursor = table.openCursor()
    cursor.onsuccess = () => {
      if (!cursor.result) return
      const [path, index] = cursor.result.key as [string, number?]
      const file = files.get(path) ?? new BlockFile()
      files.set(path, file)
      if (index === undefined) file.size = file.storedSize = cursor.result.value
      else file.stored[index] = cursor.result.value
      cursor.result.continue()
    }
  })
  return files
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
    throw new DbError('full', String(error))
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

/** Writes what has changed. Before the files are let go, or when asked, it looks whether the disk still has the others. */
async function store(mustLook: boolean) {
  if (!held) return
  const files = [...held.files]
  const isOpen = files.some(([, file]) => file.isOpen)
  if (mustLook || !isOpen || files.some(([, { changed }]) => changed.size)) {
    await onDisk('readwrite', (table) => {
      for (const [path, { changed, size }] of files) {
        if (changed.size) table.put(size, [path])
        for (const [index, block] of changed) {
          if (index * blockSize < size) table.put(block, [path, index])
          else table.delete([path, index])
        }
      }
    })
    for (const [, file] of files) file.keep()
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

/** Whoever has files here goes on with them after an update of the browser. */
export async function needsBlocks() {
  if (!closesFiles()) return true
  try {
    return (await indexedDB.databases()).some((database) => database.name === name)
  } catch {
    return false
  }
}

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
          // What a closed database should have written is still in its log.
          if (call !== 'close') throw new DbError('full', String(error))
        }
      }
      return answer
    }),
  )
}
