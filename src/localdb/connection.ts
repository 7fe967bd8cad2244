import { events, plugin, storage } from '@/platform'
import type { Driver, Statement } from './drivers/driver'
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

/** Runs statements on the app's database, which opens with the first; or on one that a page has begun with. */
export async function run(statements: Statement[], together = false, file = mainFile) {
  const driver = await connect()
  await sort(driver, file)
  const rows = await driver.run(file, statements, together)
  if (file === mainFile) open = true
  // Nobody else closes it.
  else await driver.close(file)
  return rows
}

/** Runs all of the statements or none of them. */
export const runTogether = (statements: Statement[]) => run(statements, true)

let asked = false

/** The same for what must last: a browser short of space clears what nobody asked it to keep. */
export function store(statements: Statement[], file = mainFile) {
  if (!asked) void globalThis.navigator?.storage?.persist?.().catch(() => {})
  asked = true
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
