import { device, withLoading } from '@/platform'
import { closeSQL, completeTables, openSqlite, run, runTogether } from './connection'
import { DbError, type Statement } from './drivers/driver'
import { currentVersionCode } from './kept'
import { schemaOf, tableSchemas, type TableName } from './schema'
import { createIndexes, createTable, keyOf, quoted } from './statements'

let underWay: Promise<void> | undefined

async function columnNames(table: string) {
  const [rows] = await run([{ sql: 'SELECT name FROM pragma_table_info(?)', values: [table] }])
  return rows.map((row) => String(row.name))
}

/** The columns of the table's unique key, as the database has it now. */
async function storedKey(table: string) {
  const sql =
    "SELECT info.name FROM pragma_index_list(?) AS list, pragma_index_info(list.name) AS info WHERE list.origin = 'u' ORDER BY info.seqno"
  const [rows] = await run([{ sql, values: [table] }])
  return rows.map((row) => String(row.name))
}

/** Creates a missing table. */
export const createOrOpenTable = async (table: TableName) => {
  await runTogether(createTable(table))
}

/** Creates a missing table, or adds missing columns to an older one. Returns true when columns were added. */
async function upgradeTable(table: TableName): Promise<boolean> {
  const existingColumns = (await columnNames(table)).map((name) => name.toLowerCase())
  if (!existingColumns.length) {
    await createOrOpenTable(table)
    return false
  }
  const missingColumns = Object.entries(schemaOf(table).cols).filter(
    ([name]) => !existingColumns.includes(name.toLowerCase()),
  )
  const added = missingColumns.map(([name, type]) => ({
    sql: `ALTER TABLE ${quoted(table)} ADD COLUMN ${quoted(name)} ${type}`,
  }))
  await runTogether([...added, ...createIndexes(table)])
  await widenKey(table)
  return missingColumns.length > 0
}

/** To change a unique key, the rows are copied into a new table. None is lost. */
async function widenKey(table: TableName) {
  const key = keyOf(table)
  const existingKey = await storedKey(table)
  if (!existingKey.length || existingKey.length >= key.length || !existingKey.every((name) => key.includes(name)))
    return
  const oldTable = `${table}Old`
  const copy = copyStatement(table, oldTable, await columnNames(table))
  const added = key.filter((name) => !existingKey.includes(name))
  await runTogether([
    ...added.map((name) => ({ sql: `UPDATE ${quoted(table)} SET ${quoted(name)} = '' WHERE ${quoted(name)} IS NULL` })),
    { sql: `ALTER TABLE ${quoted(table)} RENAME TO ${quoted(oldTable)}` },
    createTable(table)[0],
    copy,
    { sql: `DROP TABLE ${quoted(oldTable)}` },
    ...createIndexes(table),
  ])
}

/**
 * Makes sure, once after each start, that a table can be used. An old table that can't be completed is used as it is, and the
 * next call tries again.
 */
export async function ensureTable(table: TableName) {
  if (!Object.hasOwn(tableSchemas, table)) return
  if (!completeTables.has(table)) completeTables.set(table, upgradeTable(table))
  try {
    await completeTables.get(table)
  } catch (error) {
    completeTables.delete(table)
    if (!(await columnNames(table)).length) throw error
    console.error(`ensureTable(${table}) 失败:`, error)
  }
}

/** Older versions added "In" and more letters to a table's name. */
async function findLegacyTables(table: TableName): Promise<string[]> {
  const sql = "SELECT name FROM sqlite_master WHERE type = 'table' AND name LIKE ?"
  const [rows] = await run([{ sql, values: [`${table}In%`] }])
  return rows.map((row) => String(row.name)).filter((name) => !Object.hasOwn(tableSchemas, name))
}

function copyStatement(table: TableName, oldTable: string, oldColumns: string[]): Statement {
  const columns = Object.keys(schemaOf(table).cols)
  if (oldColumns.includes('DID')) columns.unshift('DID')
  const sources = columns.map((name) => (oldColumns.includes(name) ? quoted(name) : 'NULL'))
  return {
    sql: `INSERT OR IGNORE INTO ${quoted(table)} (${columns.map(quoted).join()}) SELECT ${sources.join()} FROM ${quoted(oldTable)}`,
  }
}

/** Copies the rows of an old table; those that conflict with stored ones are left out. */
export async function copyData(table: TableName, oldTable: string) {
  await run([copyStatement(table, oldTable, await columnNames(oldTable))])
}

/** Also succeeds when there is no such table. */
export async function dropTable(name: string) {
  completeTables.delete(name)
  await run([{ sql: `DROP TABLE ${quoted(name)}` }]).catch(() => {})
}

/** Copied and dropped in one transaction: after a crash in between, the rows would be copied twice. */
async function takeOver(table: TableName, legacy: string) {
  await runTogether([copyStatement(table, legacy, await columnNames(legacy)), { sql: `DROP TABLE ${quoted(legacy)}` }])
}

async function upgradeAll(showProgress: () => void) {
  const failures: string[] = []
  for (const table of Object.keys(tableSchemas) as TableName[]) {
    try {
      if (await upgradeTable(table)) showProgress()
      const legacy = await findLegacyTables(table)
      if (legacy.length) showProgress()
      for (const name of legacy) await takeOver(table, name)
    } catch (error) {
      console.error(`checkDbByVersion 处理表 ${table} 失败:`, error)
      failures.push(`${table}: ${(error as Error).message}`)
    }
  }
  if (failures.length) throw new Error(`以下表处理失败: ${failures.join('; ')}`)
}

async function checkAll() {
  const version = (device.appVersion ?? '').replaceAll('.', '')
  if (version) currentVersionCode.set(version)
  let hideProgress: (() => void) | undefined
  try {
    await openSqlite()
    await upgradeAll(() => {
      if (!hideProgress)
        void withLoading('正在更新本地数据库, 请稍候', () => new Promise<void>((resolve) => (hideProgress = resolve)))
    })
  } catch (error) {
    // There is nothing to migrate, or the other window does it.
    if (error instanceof DbError && (error.code === 'unsupported' || error.code === 'elsewhere')) return
    throw error
  } finally {
    hideProgress?.()
    await closeSQL().catch(() => {})
  }
}

/** Migrates every table and takes over the rows of older versions: after each new sign-in. */
export const checkDbByVersion = () => (underWay ??= checkAll().finally(() => (underWay = undefined)))
