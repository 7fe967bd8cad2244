import type { Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import { sqliteOnFiles } from '@/localdb/drivers/sqlite'

interface Stored {
  bytes: Uint8Array
  size: number
  held: boolean
}

const failure = (name: string, message = name) => Object.assign(new Error(message), { name })

class FileHandle {
  readonly kind = 'file'
  constructor(private readonly take: () => Promise<unknown>) {}
  createSyncAccessHandle() {
    return this.take()
  }
}

/** The browser's private files, in memory: tests can lock or damage what SQLite writes there, or fill the disk. */
export class Disk {
  private files = new Map<string, Stored>()
  /** In bytes. */
  limit = Infinity
  /** Another browser works on this profile. */
  isTaken = false
  /** Called before each access to an open file. */
  onAccess = () => {}
  /** The connection to the browser's storage, created when the outermost folder is opened. */
  private connection?: object

  /** Ends the connection, as iOS does while the app is in the background. Files that are open then can't be used any more. */
  end() {
    this.connection = undefined
    for (const file of this.files.values()) file.held = false
  }

  /** In bytes. */
  used = () => [...this.files.values()].reduce((sum, file) => sum + file.size, 0)

  private handle(file: Stored) {
    const { connection } = this
    const look = () => {
      this.onAccess()
      if (connection !== this.connection) throw failure('InvalidStateError', 'AccessHandle is closed')
    }
    const free = () => this.limit - this.used()
    const grow = (size: number) => {
      if (size <= file.bytes.length) return
      const larger = new Uint8Array(size * 2)
      larger.set(file.bytes)
      file.bytes = larger
    }
    const bytesOf = (data: Uint8Array) => new Uint8Array(data.buffer, data.byteOffset, data.byteLength)
    return {
      getSize() {
        look()
        return file.size
      },
      flush: look,
      close: () => {
        if (connection !== this.connection) return
        // In Chrome, closing a deleted file never returns.
        if (![...this.files.values()].includes(file)) throw failure('closed a deleted file')
        file.held = false
      },
      read(target: Uint8Array, { at = 0 } = {}) {
        look()
        const found = file.bytes.subarray(at, Math.min(file.size, at + target.byteLength))
        bytesOf(target).set(found)
        return found.length
      },
      write(data: Uint8Array, { at = 0 } = {}) {
        look()
        const more = at + data.byteLength - file.size
        // Chrome returns this when the disk is full.
        if (more > 0 && more > free()) return 2 ** 32 - 8
        grow(at + data.byteLength)
        file.bytes.set(bytesOf(data), at)
        file.size = Math.max(file.size, at + data.byteLength)
        return data.byteLength
      },
      truncate(size: number) {
        look()
        grow(size)
        file.bytes.fill(0, size)
        file.size = size
      },
    }
  }

  private fileHandle = (file: Stored) =>
    new FileHandle(async () => {
      if (file.held) throw failure('NoModificationAllowedError')
      file.held = true
      return this.handle(file)
    })

  /** Deletes all files, as the browser may do. Open files can still be used. */
  clear() {
    this.files = new Map()
  }

  folder(path = ''): object {
    const files = this.files
    const fileHandle = this.fileHandle
    const connection = (this.connection ??= {})
    const look = () => {
      if (!this.connection) throw failure('UnknownError', 'Connection is lost')
      if (connection !== this.connection) throw failure('InvalidStateError')
      if (files !== this.files) throw failure('NotFoundError')
    }
    return {
      getDirectoryHandle: async (name: string, { create = false } = {}) => {
        look()
        const inner = `${path}${name}/`
        if (!create && ![...files.keys()].some((key) => key.startsWith(inner))) throw failure('NotFoundError')
        return this.folder(inner)
      },
      async getFileHandle(name: string) {
        look()
        if (!files.has(path + name)) files.set(path + name, { bytes: new Uint8Array(8192), size: 0, held: false })
        return fileHandle(files.get(path + name)!)
      },
      async removeEntry(name: string) {
        for (const key of files.keys()) if (key === path + name || key.startsWith(`${path}${name}/`)) files.delete(key)
      },
      async *[Symbol.asyncIterator]() {
        look()
        for (const [key, file] of files) if (key.startsWith(path)) yield [key.slice(path.length), fileHandle(file)]
      },
    }
  }

  /** A copy of the disk as it is after the device has lost its power. */
  afterCrash() {
    const copy = new Disk()
    for (const [name, file] of this.files)
      copy.files.set(name, { bytes: file.bytes.slice(), size: file.size, held: false })
    return copy
  }

  /** Changes the stored bytes of a database, except the first 4096 of each file, which belong to SQLite's file pool. */
  damage(file: string, change: (bytes: Uint8Array) => void) {
    const stored = [...this.files.values()].find(
      ({ bytes }) => new TextDecoder().decode(bytes.subarray(0, 512)).split('\0')[0] === `/${file}`,
    )
    change(stored!.bytes.subarray(4096, stored!.size))
  }
}

/** Loads SQLite in Node. `init` is the browser's build of it, `wasm` its code. */
export const loader = (init: () => Promise<Sqlite3Static>, wasm: BufferSource) => () =>
  (init as unknown as (options: object) => Promise<Sqlite3Static>)({
    async instantiateWasm(imports: WebAssembly.Imports, use: (instance: WebAssembly.Instance) => void) {
      use((await WebAssembly.instantiate(wasm, imports)).instance)
    },
  })

/** A browser window that uses this disk, with the app's own database driver. */
export function openWindow(disk: Disk, load: () => Promise<Sqlite3Static>, patience = 0) {
  return sqliteOnFiles(() => {
    Object.assign(globalThis, {
      FileSystemHandle: Object,
      FileSystemDirectoryHandle: Object,
      FileSystemFileHandle: FileHandle,
    })
    // From version 21 on, Node has a `navigator`, which can't be replaced.
    if (!globalThis.navigator) Object.assign(globalThis, { navigator: {} })
    Object.defineProperty(globalThis.navigator, 'storage', {
      configurable: true,
      value: {
        async getDirectory() {
          if (disk.isTaken) throw failure('InvalidStateError')
          return disk.folder()
        },
      },
    })
    return load()
  }, patience)
}
