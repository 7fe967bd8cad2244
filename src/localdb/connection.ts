import { plugin } from '@/platform'
import type { Driver, Statement } from './drivers/driver'

export const mainFile = '_doc/inv.db'

let driver: Driver | undefined
let open = false

/** Tables that this run has found or made complete. */
export const completeTables = new Map<string, Promise<unknown>>()

/** Takes another database than the device's own: for tests. */
export function useDriver(other: Driver) {
  driver = other
  open = false
  completeTables.clear()
}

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

/** Runs statements on the app's database, which opens with the first. */
export async function run(statements: Statement[], together = false) {
  const rows = await (await connect()).run(mainFile, statements, together)
  open = true
  return rows
}

/** Runs all of the statements or none of them. */
export const runTogether = (statements: Statement[]) => run(statements, true)

let asked = false

/** The same for what must last: a browser short of space clears what nobody asked it to keep. */
export function store(statements: Statement[]) {
  if (!asked) void globalThis.navigator?.storage?.persist?.().catch(() => {})
  asked = true
  return runTogether(statements)
}

export const isOpen = () => open

/** Opening twice does no harm. */
export const openSqlite = () => run([{ sql: 'SELECT 1' }]).then(() => {})

/** Lets go of the file; the next statement opens it again. */
export async function closeSQL() {
  await driver?.close(mainFile)
  open = false
}
