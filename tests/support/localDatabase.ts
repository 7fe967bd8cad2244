import { useDriver } from '@/localdb/connection'
// The browser's build of SQLite: the one for Node knows no private files.
import init from '../../node_modules/@sqlite.org/sqlite-wasm/dist/index.mjs'
import wasmAddress from '../../node_modules/@sqlite.org/sqlite-wasm/dist/sqlite3.wasm?url&inline'
import { Disk, openWindow as openOn } from './disk'

export { Disk, useDriver }

const wasm = Uint8Array.from(atob(wasmAddress.split(',')[1]), (letter) => letter.charCodeAt(0))

/** A window of the browser: what it does to the disk, another window sees. */
export const openWindow = (disk: Disk, patience = 0) => openOn(disk, init, wasm, patience)

/** Gives the app a real local database, empty or on the disk of before. */
export function useLocalDatabase(disk = new Disk()) {
  const driver = openWindow(disk)
  useDriver(driver)
  return { disk, driver }
}
