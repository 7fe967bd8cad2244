import { shallowRef } from 'vue'
import { events, plugin, storage } from '@/platform'
import type { Cells, DbError, Driver, Statement } from './drivers/driver'
import { tableSchemas, type TableName } from './schema'
import { sortCounts } from './sortCounts'
import { createTable } from './statements'

const fileOf = (owner: string) => (owner ? `_doc/inv_${owner}.db` : '_doc/inv.db')

/** The database of the group that works here now. */
export let mainFile = fileOf(storage.owner())

let driver: Driver | undefined
let open = false
/** What an earlier version kept for all groups in one file stands where it belongs, by file. */
let sorted: Record<string, Promise<void>> = {}

/** Tables that this run has found or made complete. */
export const completeTables = new Map<string, Promise<unknown>>()

/** Takes another database than the device's own: for tests. */
export function useDriver(other: Driver) {
  driver = other
  open = false
  completeTables.clear()
  sorted = {}
  risk.value = isPromised = undefined
}

events.on('ownerChanged', () => {
  void closeSQL().catch(() => {})
  mainFile = fileOf(storage.owner())
  completeTables.clear()
})

async function chooseDriver(): Promise<Driver> {
  const shell = plugin<Driver>('SQLite')
  if (shell) return (await import('./drivers/native')).nativeDriver(shell)
  return (await import('./drivers/browser')).browserDriver
}

/** What this device has for SQLite, loaded when it is first needed. */
export async function connect(): Promise<Driver> {
  if (driver) return driver
  const chosen = await chooseDriver()
  // A page that the browser keeps for going back must not hold the file.
  if (!driver) addEventListener('pagehide', () => void closeSQL().catch(() => {}))
  return (driver ??= chosen)
}

function sort(driver: Driver, file: string) {
  if (!storage.ownerName() || file !== mainFile) return undefined
  sorted[file] ??= sortCounts(driver, fileOf, storage.owner(), Number(storage.ownerName()))
  return sorted[file].catch((error) => {
    delete sorted[file]
    throw error
  })
}

/** Why this device can't promise to keep a count: the browser may clear it, or has done so, and it ends with the app. */
export const risk = shallowRef<'mayBeCleared' | 'cleared'>()
let isPromised: Promise<boolean> | undefined

/** Asks the browser not to clear what is stored when space is short. */
export async function askToKeep() {
  isPromised ??= Promise.resolve(
    plugin<Driver>('SQLite') ? true : (globalThis.navigator?.storage?.persist?.() ?? true),
  ).catch(() => true)
  const hasPromised = await isPromised
  risk.value ??= hasPromised ? undefined : 'mayBeCleared'
}

/** Any write that finds the disk full may have the browser delete the files, also one that isn't ours. */
async function lookAfterFiles(driver: Driver) {
  if (!driver.keep) return
  const isKept = await driver.keep().catch(() => false)
  if (!isKept) risk.value = 'cleared'
  else if (risk.value === 'cleared') risk.value = undefined
}

/** New files in place of deleted ones begin without tables: they are made when the first statement misses them. */
async function runOn(
  driver: Driver,
  file: string,
  statements: Statement[],
  together: boolean,
  made: string[] = [],
): Promise<Cells[][]> {
  try {
    return await driver.run(file, statements, together)
  } catch (error) {
    const { code, message } = error as DbError
    if (code === 'damaged' || code === 'full') await lookAfterFiles(driver)
    const missing = /no such table: (\w+)/.exec(message)?.[1] ?? ''
    const mayGoOn = together || statements.length === 1
    if (!mayGoOn || made.includes(missing) || !Object.hasOwn(tableSchemas, missing)) throw error
    completeTables.clear()
    await driver.run(file, createTable(missing as TableName), true)
    return runOn(driver, file, statements, together, [...made, missing])
  }
}

/** Runs statements on the app's database, which opens with the first; or on one that a page has begun with. */
export async function run(statements: Statement[], together = false, file = mainFile) {
  const driver = await connect()
  await sort(driver, file)
  const rows = await runOn(driver, file, statements, together)
  if (together) await lookAfterFiles(driver)
  if (file === mainFile) open = true
  // Nobody else closes it.
  else await driver.close(file)
  return rows
}

/** Runs all of the statements or none of them. */
export const runTogether = (statements: Statement[]) => run(statements, true)

/** The same for what must last: a browser short of space clears what nobody asked it to keep. */
export function store(statements: Statement[], file = mainFile) {
  void askToKeep()
  return run(statements, true, file)
}

export const isOpen = () => open

let releases = 0
/** Another number than before: the file was let go of, and another window may have written since. */
export async function holding() {
  if (!open) await openSqlite()
  return releases
}

/** Opening twice does no harm. */
export const openSqlite = () => run([{ sql: 'SELECT 1' }]).then(() => {})

/** Lets go of the file; the next statement opens it again. */
export async function closeSQL() {
  releases++
  await driver?.close(mainFile)
  open = false
}
