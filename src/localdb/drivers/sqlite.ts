import type { Database, PreparedStatement, Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import { callDriver, DbError, driverFrom, queuedDriver, type Cells, type Driver, type Statement } from './driver'
import { FilePool, isEnded } from './filePool'

interface Prepared {
  statement: PreparedStatement
  bound: string[]
}

interface OpenDatabase {
  db: Database
  /** Prepared statements are reused: preparing usually costs more than running them. */
  prepared: Map<string, Prepared>
}

function forget({ prepared }: OpenDatabase) {
  for (const { statement } of prepared.values()) statement.finalize()
  prepared.clear()
}

function prepare(database: OpenDatabase, sql: string): Prepared {
  const known = database.prepared.get(sql)
  if (known) return known
  if (database.prepared.size > 60) forget(database)
  const prepared = { statement: database.db.prepare(sql), bound: [] }
  database.prepared.set(sql, prepared)
  return prepared
}

function query(database: OpenDatabase, { sql, values = [] }: Statement): Cells[] {
  const { statement, bound } = prepare(database, sql)
  // Binding takes most of the time when many rows are stored, so values that are the same in each row are bound once.
  for (const [index, value] of values.entries()) {
    if (bound[index] !== value) statement.bind(index + 1, value)
    bound[index] = value
  }
  const rows: Cells[] = []
  // Asking for the column names for each row costs more than reading it.
  let names: string[] | undefined
  try {
    while (statement.step()) {
      names ??= statement.getColumnNames()
      const cells = statement.get([]) as Cells[string][]
      const row: Cells = {}
      for (const [index, name] of names.entries()) row[name] = cells[index]
      rows.push(row)
    }
  } finally {
    statement.resetNoThrow()
  }
  return rows
}

/** SQLite in this thread, on the browser's private files. */
export function sqliteOnFiles(load: () => Promise<Sqlite3Static>, patience = 5000): Driver {
  const files = new FilePool(load, patience)
  const openDatabases = new Map<string, OpenDatabase>()

  async function database(file: string): Promise<OpenDatabase> {
    const known = openDatabases.get(file)
    if (known) return known
    const { OpfsSAHPoolDb } = await files.take()
    const db = new OpfsSAHPoolDb(`/${file}`)
    try {
      // The order matters: these files have no shared memory, so write-ahead logging needs exclusive locking first.
      // Every change must be on the disk before the next one, in case somebody pulls the battery.
      db.exec(
        'PRAGMA locking_mode=exclusive; PRAGMA journal_mode=wal; PRAGMA synchronous=full; PRAGMA temp_store=memory',
      )
    } catch (error) {
      db.close()
      throw error
    }
    const opened = { db, prepared: new Map() }
    openDatabases.set(file, opened)
    return opened
  }

  function runTogether(database: OpenDatabase, statements: Statement[]) {
    query(database, { sql: 'BEGIN IMMEDIATE' })
    try {
      const rows = statements.map((statement) => query(database, statement))
      query(database, { sql: 'COMMIT' })
      return rows
    } catch (error) {
      // After some errors SQLite has already rolled back.
      if (!files.sqlite!.capi.sqlite3_get_autocommit(database.db)) query(database, { sql: 'ROLLBACK' })
      throw error
    }
  }

  /**
   * A copy of the whole database. A damaged database is copied too, since it may contain counts. If it can't be read at
   * all, it is created again.
   */
  function copyOf(file: string, db: Database): [string, Uint8Array<ArrayBuffer>][] {
    try {
      return [[file, files.sqlite!.capi.sqlite3_js_db_export(db) as Uint8Array<ArrayBuffer>]]
    } catch {
      return []
    }
  }

  function shut(file: string) {
    const opened = openDatabases.get(file)
    if (!opened) return
    openDatabases.delete(file)
    forget(opened)
    opened.db.close()
  }

  /**
   * Copies a database. If the app or its storage ended before it was closed, its last changes are only in its log, so
   * it is opened and closed first, which writes them into the file.
   */
  async function copy(from: string, to: string) {
    const isLeftOpen = !openDatabases.has(from) && (await files.size(`${from}-wal`)) > 0
    // A damaged database is copied as it is.
    if (isLeftOpen) await database(from).then(() => shut(from), console.warn)
    await files.copy(from, to)
  }

  /** Writes deleted files again. Returns whether stored data will last. */
  async function keep() {
    if (!(await files.areDeleted())) return true
    if (!(await files.renew(new Map([...openDatabases].flatMap(([file, { db }]) => copyOf(file, db)))))) return false
    for (const file of openDatabases.keys()) shut(file)
    return true
  }

  function asDbError(error: unknown) {
    if (error instanceof DbError) return error
    const { resultCode = 0, message = String(error) } = error as { resultCode?: number; message?: string }
    const details = message.replace(/^SQLITE_\w+: sqlite3 result code \d+: /, '')
    // The lowest byte is the kind of error: 11 and 26 a damaged file, 13 a full disk, 10 other problems with the disk.
    const kind = resultCode & 0xff
    if (kind === 13 || (kind === 10 && files.wasFull())) return new DbError('full', details)
    return new DbError(kind === 11 || kind === 26 ? 'damaged' : 'failed', details)
  }

  const driver: Driver = {
    async run(file, statements, together) {
      const opened = await database(file)
      return together ? runTogether(opened, statements) : statements.map((statement) => query(opened, statement))
    },
    async close(file) {
      // A deleted file only exists while it is open, so it is closed only after it was written again.
      if (openDatabases.has(file) && (await keep())) shut(file)
    },
    size: (file) => files.size(file),
    read: (file) => files.read(file),
    remove: (file) => files.remove(file),
    copy,
    async move(from, to) {
      await copy(from, to)
      await files.remove(from)
    },
    path: async (file) => `/${file}`,
    keep,
  }

  return queuedDriver(
    driverFrom(async (call, args) => {
      for (let isRepeated = false; ; isRepeated = true) {
        try {
          return await callDriver(driver, call, args)
        } catch (error) {
          if (isEnded(error)) files.areEnded = true
          // If iOS has closed the files, the call is repeated. It has written nothing, because iOS only closes files
          // between two tasks of this thread, and a call writes within one task.
          if (!files.areEnded || isRepeated) throw asDbError(error)
        } finally {
          if (files.areEnded) for (const file of openDatabases.keys()) shut(file)
          if (!openDatabases.size) await files.letGo()
        }
      }
    }),
  )
}
