import type { Driver } from './drivers/driver'
import { isDamaged, isWhole, tablesOf } from './files'
import { readableRows } from './salvage'
import { schemaOf, type TableName } from './schema'
import { createTable, insertAll, remove } from './statements'

/**
 * Tables about a submission in progress. They are copied completely or not at all, since wrong pages would be sent if a
 * part was missing.
 */
const underWay: TableName[] = ['stocktakingSubmission', 'stocktakingSubmissionLine']

async function rowsOf(file: string, table: TableName) {
  const columns = Object.keys(schemaOf(table).cols)
  const rows: Record<string, string>[] = []
  await readableRows(file, table, (row) => {
    const filled = columns.filter((name) => row[name] !== null && row[name] !== undefined)
    rows.push(Object.fromEntries(filled.map((name) => [name, String(row[name])])))
  })
  return rows
}

/** Records in a copy which counts were submitted after the copy was made. Otherwise they would be submitted again. */
export async function noteSentSince(driver: Driver, file: string, copy: string) {
  const existingTables: string[] = await tablesOf(file).catch((error) => {
    if (isDamaged(error)) return []
    throw error
  })
  const tables = (['stocktakingSentLine', ...((await isWhole(file)) ? underWay : [])] as TableName[]).filter((table) =>
    existingTables.includes(table),
  )
  for (const table of tables) {
    const rows = await rowsOf(file, table)
    const replaced = underWay.includes(table) ? [remove(table, {})] : []
    await driver.run(copy, [...createTable(table), ...replaced, ...insertAll(table, rows, { replace: true })], true)
  }
}
