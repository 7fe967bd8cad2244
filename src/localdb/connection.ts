import { shallowRef } from 'vue'
import { events, plugin, storage } from '@/platform'
import { DbError, type Driver, type Statement } from './drivers/driver'
import { sortCounts } from './sortCounts'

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
  watchedUntil = 0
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

/** A browser deletes the files some time after the disk was full (ms). */
const watchTime = 600_000
let watchedUntil = 0

async function lookAfterFiles(driver: Driver) {
  if (!driver.keep) return
  const isKept = await driver.keep().catch(() => false)
  if (!isKept) risk.value = 'cleared'
  else if (risk.value === 'cleared') risk.value = undefined
}

async function failed(driver: Driver, error: unknown) {
  const { code, message } = error as DbError
  // New files in place of deleted ones begin without tables.
  if (code === 'damaged' || message?.includes('no such table')) completeTables.clear()
  if (code !== 'damaged' && code !== 'full') return
  watchedUntil = Date.now() + watchTime
  await lookAfterFiles(driver)
}

/** Runs statements on the app's database, which opens with the first; or on one that a page has begun with. */
export async function run(statements: Statement[], together = false, file = mainFile) {
  const driver = await connect()
  await sort(driver, file)
  const rows = await driver.run(file, statements, together).catch(async (error) => {
    await failed(driver, error)
    throw error
  })
  if (together && Date.now() < watchedUntil) await lookAfterFiles(driver)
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

/** Lets go of the file; the next statement opens it again. Deleted files last only while they are open. */
export async function closeSQL() {
  if (risk.value === 'cleared') return
  releases++
  await driver?.close(mainFile)
  open = false
}
