import { shallowRef } from 'vue'
import { askBrowserToKeep, events, plugin, storage } from '@/platform'
import type { Cells, DbError, Driver, Statement } from './drivers/driver'
import { tableSchemas, type TableName } from './schema'
import { moveOldCounts } from './moveOldCounts'
import { createTable } from './statements'

const fileOf = (owner: string) => (owner ? `_doc/inv_${owner}.db` : '_doc/inv.db')

/** The database of the present group. */
export let mainFile = fileOf(storage.owner())

let driver: Driver | undefined
let isMainFileOpen = false
/** The result of separating an earlier version's common file by group, for each file. */
let sortingByFile: Record<string, Promise<void>> = {}

/** Tables that are known to be complete since the app was started. */
export const completeTables = new Map<string, Promise<unknown>>()

/** Replaces the device's database. Only for tests. */
export function useDriver(other: Driver) {
  driver = other
  isMainFileOpen = false
  completeTables.clear()
  sortingByFile = {}
  countRisk.value = isPromised = undefined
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

/** The device's SQLite, loaded when it is first needed. */
export async function connect(): Promise<Driver> {
  if (driver) return driver
  const chosen = await chooseDriver()
  // A page that the browser keeps for its back button must not lock the file.
  if (!driver) addEventListener('pagehide', () => void closeSQL().catch(() => {}))
  return (driver ??= chosen)
}

function sort(driver: Driver, file: string) {
  if (!storage.ownerName() || file !== mainFile) return undefined
  sortingByFile[file] ??= moveOldCounts(driver, fileOf, storage.owner(), Number(storage.ownerName()))
  return sortingByFile[file].catch((error) => {
    delete sortingByFile[file]
    throw error
  })
}

/**
 * Why a count may not be safe on this device. "mayBeCleared": the browser may delete it. "cleared": the browser has
 * deleted the file, and the count is lost when the app is closed.
 */
export const countRisk = shallowRef<'mayBeCleared' | 'cleared'>()
let isPromised: Promise<boolean> | undefined

/** Asks the browser not to delete stored data when space is short. */
export async function askToKeepData() {
  isPromised ??= plugin<Driver>('SQLite') ? Promise.resolve(true) : askBrowserToKeep()
  const hasPromised = await isPromised
  countRisk.value ??= hasPromised ? undefined : 'mayBeCleared'
}

/**
 * Writes the database files again if the browser has deleted them, which it may do when any write finds the disk full.
 * Sets `countRisk` if that fails.
 */
async function lookAfterFiles(driver: Driver) {
  if (!driver.keep) return
  const isKept = await driver.keep().catch(() => false)
  if (!isKept) countRisk.value = 'cleared'
  else if (countRisk.value === 'cleared') countRisk.value = undefined
}

/**
 * Runs the statements on a file. New files that replace deleted ones have no tables, so these are created when the
 * first statement needs them.
 */
async function runOn(
  driver: Driver,
  file: string,
  statements: Statement[],
  together: boolean,
  createdTables: string[] = [],
): Promise<Cells[][]> {
  try {
    return await driver.run(file, statements, together)
  } catch (error) {
    const { code, message } = error as DbError
    if (code === 'damaged' || code === 'full') await lookAfterFiles(driver)
    const missingTable = /no such table: (\w+)/.exec(message)?.[1] ?? ''
    const mayGoOn = together || statements.length === 1
    if (!mayGoOn || createdTables.includes(missingTable) || !Object.hasOwn(tableSchemas, missingTable)) throw error
    completeTables.clear()
    await driver.run(file, createTable(missingTable as TableName), true)
    return runOn(driver, file, statements, together, [...createdTables, missingTable])
  }
}

/** Runs statements on the app's database, which is opened when first used, or on the one that a page started with. */
export async function run(statements: Statement[], together = false, file = mainFile) {
  const driver = await connect()
  await sort(driver, file)
  const rows = await runOn(driver, file, statements, together)
  if (together) await lookAfterFiles(driver)
  if (file === mainFile) isMainFileOpen = true
  // The app's own database stays open, any other is closed at once.
  else await driver.close(file)
  return rows
}

/** Runs all of the statements or none of them. */
export const runTogether = (statements: Statement[]) => run(statements, true)

/** Runs all of the statements or none, for data that must last: first asks the browser not to delete it. */
export function store(statements: Statement[], file = mainFile) {
  void askToKeepData()
  return run(statements, true, file)
}

export const isOpen = () => isMainFileOpen

let releases = 0
/** A number that changes each time the file is closed. Another window may have written to the file after that. */
export async function timesClosed() {
  if (!isMainFileOpen) await openSqlite()
  return releases
}

/** Can be called more than once. */
export const openSqlite = () => run([{ sql: 'SELECT 1' }]).then(() => {})

/** Closes the file; the next statement opens it again. */
export async function closeSQL() {
  releases++
  await driver?.close(mainFile)
  isMainFileOpen = false
}
