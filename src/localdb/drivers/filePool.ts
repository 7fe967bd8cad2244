import type { SAHPoolUtil, Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import { DbError } from './driver'

/** What the library reads while it loads. Its errors are the only place where a full disk shows. */
declare global {
  var sqlite3ApiConfig: unknown
}

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))
/** One file is held by another window, or the whole folder by a browser that has just been killed. */
const isHeld = (error: unknown) => ['NoModificationAllowedError', 'InvalidStateError'].includes((error as Error)?.name)
/** Chrome doesn't throw when the disk is full, it writes too little. */
const isFull = (error: unknown) =>
  (error as Error)?.name === 'QuotaExceededError' || /write\(\) failure/.test(String(error))
const pathOf = (file: string) => `/${file}`

/** The browser's private files, as SQLite uses them. They belong to one page at a time. */
export class FilePool {
  sqlite?: Sqlite3Static
  private pool?: SAHPoolUtil
  private diskIsFull = false
  private patience: number

  constructor(
    private readonly load: () => Promise<Sqlite3Static>,
    /** The page before a reload lets go of the files a little late; another window doesn't. In ms. */
    private readonly patienceAtFirst: number,
  ) {
    this.patience = patienceAtFirst
  }

  /** Takes the files, unless this page has them already. */
  async take(): Promise<SAHPoolUtil> {
    if (this.pool && !this.pool.isPaused()) return this.pool
    this.sqlite ??= await this.loadSqlite()
    const end = Date.now() + this.patience
    for (;;) {
      try {
        this.pool = await (this.pool ? this.pool.unpauseVfs() : this.install())
        this.patience = this.patienceAtFirst
        await this.pool.reserveMinimumCapacity(Number(this.pool.getFileCount()) + 5)
        return this.pool
      } catch (error) {
        if (!isHeld(error)) throw new DbError(this.wasFull() ? 'full' : 'unsupported', (error as Error)?.message)
        if (Date.now() >= end) {
          this.patience = Math.min(300, this.patience)
          throw new DbError('elsewhere')
        }
        await wait(100)
      }
    }
  }

  /** Another window may have them now. */
  letGo() {
    this.pool?.pauseVfs()
  }

  /** Whether the disk was full since this was last asked. */
  wasFull() {
    const was = this.diskIsFull
    this.diskIsFull = false
    return was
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
    // The pool takes only what has the form of a database; a damaged one may have lost it.
    const whole = new Uint8Array(Math.max(1, Math.ceil(bytes.length / 512)) * 512)
    whole.set(bytes)
    whole.set(new TextEncoder().encode('SQLite format 3\0'))
    await pool.importDb(pathOf(to), whole)
  }

  private async loadSqlite() {
    globalThis.sqlite3ApiConfig = {
      disable: { vfs: { opfs: true, 'opfs-vfs': true, 'opfs-wl': true, kvvfs: true } },
      error: (...words: unknown[]) => {
        if (words.some(isFull)) this.diskIsFull = true
      },
      // A statement that fails throws as well.
      warn: (...words: unknown[]) => String(words[0]).startsWith('sqlite3_step') || console.warn(...words),
    }
    return this.load()
  }

  private install() {
    const options = {
      initialCapacity: 8,
      forceReinitIfPreviouslyFailed: true,
      // Without this a start that fails, as when the page before still holds the files, deletes them all.
      preserveOnInitFailure: true,
    }
    return this.sqlite!.installOpfsSAHPoolVfs(options)
  }
}
