import { stored } from '@/platform'
import { DbError, type Cells, type Driver, type Statement } from './drivers/driver'
import { schemaOf, type TableName } from './schema'
import { createTable, insertComplete, quoted, remove } from './statements'

/** The groups whose counts have been separated from those of other groups. */
const sortedOwners = stored<string[]>('countsSorted', { in: 'local', until: 'removed' })

/** The tables whose rows name their group, and those whose rows belong to the orders beside them. */
const groupTables = ['stocktaking', 'stocktakingDetail', 'stocktakingSubmissionLine'] as const
const orderTables = [
  'stocktakingSubmission',
  'stocktakingSentLine',
  'stocktakingSubmitRecord',
  'stocktakingZoneRecord',
] as const

/** The rows of one group, and those of orders that no other group has counted. */
const ownRows = { sql: 'groupId = ?', count: 1 }
const ownOrders = {
  sql:
    'billCode IN (SELECT billCode FROM stocktakingDetail WHERE groupId = ?) ' +
    'AND billCode NOT IN (SELECT billCode FROM stocktakingDetail WHERE groupId <> ?)',
  count: 2,
}

/**
 * Moves counts from the time when all groups shared one file into the file of their group. They are only deleted once they are
 * stored there, and an interrupted run starts again.
 */
export async function moveOldCounts(driver: Driver, fileOf: (owner: string) => string, owner: string, group: number) {
  if (sortedOwners.get()?.includes(owner)) return
  const commonFile = fileOf('')
  const query = async (statement: Statement) => (await driver.run(commonFile, [statement]))[0]
  try {
    const [{ isThere }] = await query({
      sql: "SELECT count(*) AS isThere FROM sqlite_master WHERE name = 'stocktakingDetail'",
    })
    const found = isThere
      ? await query({ sql: "SELECT DISTINCT groupId FROM stocktakingDetail WHERE typeof(groupId) = 'integer'" })
      : []
    const groups = found
      .map(({ groupId }) => Number(groupId))
      .filter((id) => id && (owner ? id === group : id !== group))
    for (const id of groups) await moveCounts(driver, commonFile, fileOf(String(id)), id)
    sortedOwners.set([...(sortedOwners.get() ?? []), owner])
  } catch (error) {
    // Counting has to wait while lines can't be moved, but a damaged file of other groups must not block this one.
    if (!(error instanceof DbError) || error.code === 'damaged' || error.code === 'failed')
      return console.error('moveOldCounts', error)
    throw error
  } finally {
    if (owner) await driver.close(commonFile).catch(() => {})
  }
}

async function moveCounts(driver: Driver, from: string, to: string, group: number) {
  const tables: [table: TableName, whose: typeof ownRows][] = [
    ...orderTables.map((table): [TableName, typeof ownRows] => [table, ownOrders]),
    ...groupTables.map((table): [TableName, typeof ownRows] => [table, ownRows]),
  ]
  const copies: Statement[] = []
  const removals: Statement[] = []
  for (const [table, { sql, count }] of tables) {
    const values = Array.from({ length: count }, () => String(group))
    const rows = await driver
      .run(from, [{ sql: `SELECT * FROM ${quoted(table)} WHERE ${sql} ORDER BY rowid`, values }])
      .then(([found]): Cells[] => found)
      // An older version had no such table, or its rows don't name a group.
      .catch((error) => (error.code === 'failed' ? [] : Promise.reject(error)))
    if (!rows.length) continue
    copies.push(
      ...createTable(table),
      // Deletes what an interrupted run has left, since these rows have no unique key.
      ...(schemaOf(table).uniqueKeys ? [] : [remove(table, { billCode: rows.map((row) => row.billCode) })]),
      ...insertComplete(table, rows),
    )
    removals.push({ sql: `DELETE FROM ${quoted(table)} WHERE ${sql}`, values })
  }
  await driver.run(to, copies, true)
  await driver.close(to)
  await driver.run(from, removals, true)
}
