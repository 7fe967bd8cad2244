import type { SAHPoolUtil, Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import { DbError } from './driver'

/** The library's settings while it loads. They handle its errors, since only these show that the disk is full. */
declare global {
  var sqlite3ApiConfig: unknown
}

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))
/** The file is locked by another window, or the whole folder by a browser that was just killed. */
const isHeld = (error: unknown) => ['NoModificationAllowedError', 'InvalidStateError'].includes((error as Error)?.name)
/** With a full disk Chrome doesn't throw, but writes too little. */
const isFull = (error: unknown) =>
  (error as Error)?.name === 'QuotaExceededError' || /write\(\) failure/.test(String(error))
const isGone = (error: unknown) => (error as Error)?.name === 'NotFoundError'
/**
 * iOS may close the app's storage while it is in the background. These are Safari's errors for files and folders that
 * were open then.
 */
export const isEnded = (error: unknown) => /AccessHandle is closed|Connection is lost/.test(String(error))
const pathOf = (file: string) => `/${file}`

const folder = '.opfs-sahpool'
/** The functions of a private file that only exist in a worker. */
interface FileOfWorker {
  createSyncAccessHandle: () => Promise<{ write: (bytes: Uint8Array) => number; close: () => void }>
}

/** Space for the files' headers and the next changes, in bytes. */
const spareRoom = 500_000

/** The browser's private files, as SQLite uses them. Only one page can have them open. */
export class FilePool {
  sqlite?: Sqlite3Static
  private pool?: SAHPoolUtil
  private diskIsFull = false
  /** Whether the files that are open here can't be used any more. */
  areEnded = false
  private patience: number
  /** The library creates only one pool for each name. */
  private pools = 0

  constructor(
    private readonly load: () => Promise<Sqlite3Static>,
    /**
     * How long to wait for the previous page (ms), which closes the files a little late after a reload. Another window
     * doesn't close them.
     */
    private readonly patienceAtFirst: number,
  ) {
    this.patience = patienceAtFirst
  }

  /** Opens the files, unless this page has them open. */
  async take(): Promise<SAHPoolUtil> {
    if (this.pool && !this.pool.isPaused()) return this.pool
    this.sqlite ??= await this.loadSqlite()
    const end = Date.now() + this.patience
    for (;;) {
      try {
        this.pool = await (this.pool ? this.pool.unpauseVfs() : this.install())
        this.areEnded = false
        this.patience = this.patienceAtFirst
        // Reserves a log for each database, and two files to spare, since a full disk has no room for more.
        const databases = this.pool.getFileNames().filter((name) => !name.endsWith('-wal'))
        await this.pool.reserveMinimumCapacity(databases.length * 2 + 2)
        return this.pool
      } catch (error) {
        // The browser has deleted the files meanwhile. Their data is lost, so new files are needed. Files that iOS has
        // closed still exist.
        if (this.pool && (isGone(error) || isEnded(error))) {
          this.pool = undefined
          continue
        }
        if (error instanceof DbError) throw error
        if (!isHeld(error)) throw new DbError(this.wasFull() ? 'full' : 'unsupported', (error as Error)?.message)
        if (Date.now() >= end) {
          this.patience = Math.min(300, this.patience)
          // A folder that iOS has closed may cause the same error. The next attempt opens it again, unless its files
          // are open here.
          if (this.pool?.isPaused()) this.pool = undefined
          throw new DbError('elsewhere')
        }
        await wait(100)
      }
    }
  }

  /**
   * Lets another window open the files. Chrome hangs when a deleted file is closed, so such files stay open. Files that
   * iOS has ended are already closed.
   */
  async letGo() {
    if (this.areEnded || (await this.areDeleted())) this.pool = undefined
    this.pool?.pauseVfs()
  }

  /** Whether the disk was full since the last call. */
  wasFull() {
    const was = this.diskIsFull
    this.diskIsFull = false
    return was
  }

  /** Whether the browser has deleted the files that this page has open. */
  async areDeleted() {
    if (!this.pool || this.pool.isPaused()) return false
    const root = await navigator.storage.getDirectory()
    return root.getDirectoryHandle(folder).then(() => false, isGone)
  }

  /** Writes databases into new files, which are used from then on. Returns whether there was enough space. */
  async renew(databases: Map<string, Uint8Array<ArrayBuffer>>) {
    const bytes = [...databases.values()].reduce((sum, { length }) => sum + length, 0)
    if (!(await this.hasRoom(bytes))) return false
    const pool = await this.install()
    await pool.reserveMinimumCapacity(databases.size + 5)
    for (const [file, whole] of databases) await pool.importDb(pathOf(file), whole)
    this.pool = pool
    return true
  }

  /** Whether there is enough space. This is tested by writing, because the browser's own estimate ignores the disk. */
  private async hasRoom(bytes: number) {
    const root = await navigator.storage.getDirectory()
    const name = '.room'
    try {
      const file = await (
        (await root.getFileHandle(name, { create: true })) as unknown as FileOfWorker
      ).createSyncAccessHandle()
      try {
        const needed = bytes + spareRoom
        return file.write(new Uint8Array(needed)) === needed
      } finally {
        file.close()
      }
    } catch {
      return false
    } finally {
      await root.removeEntry(name).catch(() => {})
    }
  }

  async size(file: string) {
    const pool = await this.take()
    return pool.getFileNames().includes(pathOf(file)) ? pool.exportFile(pathOf(file)).byteLength : -1
  }

  async read(file: string) {
    return (await this.take()).exportFile(pathOf(file)).buffer as ArrayBuffer
  }

  async remove(file: string) {
    const pool = await this.take()
    for (const part of ['', '-wal', '-journal']) pool.unlink(pathOf(file) + part)
  }

  async copy(from: string, to: string) {
    const pool = await this.take()
    const bytes = pool.exportFile(pathOf(from))
    // The pool accepts only valid database headers, which a damaged file may have lost.
    const paddedBytes = new Uint8Array(Math.max(1, Math.ceil(bytes.length / 512)) * 512)
    paddedBytes.set(bytes)
    paddedBytes.set(new TextEncoder().encode('SQLite format 3\0'))
    await pool.importDb(pathOf(to), paddedBytes)
  }

  private async loadSqlite() {
    globalThis.sqlite3ApiConfig = {
      disable: { vfs: { opfs: true, 'opfs-vfs': true, 'opfs-wl': true, kvvfs: true } },
      error: (...words: unknown[]) => {
        if (words.some(isFull)) this.diskIsFull = true
        if (words.some(isEnded)) this.areEnded = true
      },
      // A failing statement isn't logged, because it throws as well.
      warn: (...words: unknown[]) => String(words[0]).startsWith('sqlite3_step') || console.warn(...words),
    }
    return this.load()
  }

  private install() {
    const name = `opfs-sahpool${this.pools++ || ''}`
    const options = {
      name,
      directory: folder,
      initialCapacity: 8,
      forceReinitIfPreviouslyFailed: true,
      // Without this, all files are deleted when opening fails, for example because the last page still has them open.
      preserveOnInitFailure: true,
    }
    return this.sqlite!.installOpfsSAHPoolVfs(options)
  }
}
