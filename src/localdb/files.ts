import { connect } from './connection'
import { DbError, type Cells } from './drivers/driver'
import { errMsg } from './invLog'

/* Queries on any database file, the app's own or a copy. Nothing is created or migrated for them. */

export const query = async (file: string, sql: string, values?: string[]): Promise<Cells[]> =>
  (await (await connect()).run(file, [{ sql, values }]))[0]

export const tablesOf = async (file: string) =>
  (await query(file, "SELECT name FROM sqlite_master WHERE type = 'table' ORDER BY name")).map((row) =>
    String(row.name),
  )

/** The faults that SQLite finds in a file: "ok" alone means none. */
export const checkOf = async (file: string) =>
  (await query(file, 'PRAGMA integrity_check')).map((row) => String(row.integrity_check ?? JSON.stringify(row)))

export const isDamaged = (error: unknown) => error instanceof DbError && error.code === 'damaged'

export async function isWhole(file: string) {
  try {
    return (await checkOf(file)).join() === 'ok'
  } catch (error) {
    if (isDamaged(error)) return false
    throw error
  }
}

/** SQLite's own message, which helps support more than a translated one. */
export const sqliteMessage = (error: unknown) =>
  error instanceof DbError && error.code !== 'full' && error.details ? error.details : errMsg(error)

export const within = <T>(ms: number, work: Promise<T>, otherwise: T) =>
  Promise.race([work, new Promise<T>((resolve) => setTimeout(resolve, ms, otherwise))])
