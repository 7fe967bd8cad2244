import { useDriver } from '@/localdb/connection'
import type { Driver } from '@/localdb/drivers/driver'
import { tableSchemas, type TableName } from '@/localdb/schema'
// The browser's build of SQLite: the one for Node knows no private files.
import init from '../../node_modules/@sqlite.org/sqlite-wasm/dist/index.mjs'
import wasmAddress from '../../node_modules/@sqlite.org/sqlite-wasm/dist/sqlite3.wasm?url&inline'
import { Disk, loader, openWindow as openOn } from './disk'

export { Disk, useDriver }

export const loadSqlite = loader(
  init,
  Uint8Array.from(atob(wasmAddress.split(',')[1]), (letter) => letter.charCodeAt(0)),
)

/** Opens a browser window. Windows on the same disk see each other's changes. */
export const openWindow = (disk: Disk, patience = 0) => openOn(disk, loadSqlite, patience)

/** Gives the app a real local database, empty or on an existing disk. */
export function useLocalDatabase(disk = new Disk()) {
  const driver = openWindow(disk)
  useDriver(driver)
  return { disk, driver }
}

/** Runs some work as a later version would, whose key of this table has one more column, and then goes back to the present version. */
export async function withLongerKey<T>(table: TableName, driver: Driver, work: () => Promise<T>): Promise<T> {
  const schema = tableSchemas[table]
  const now = { ...schema }
  Object.assign(schema, { uniqueKeys: `${now.uniqueKeys}, shelf`, cols: { ...now.cols, shelf: 'TEXT' } })
  try {
    useDriver(driver)
    return await work()
  } finally {
    Object.assign(schema, now)
    useDriver(driver)
  }
}
