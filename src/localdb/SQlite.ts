import { run, store } from './connection'
import type { Cells, Statement } from './drivers/driver'
import { createOrOpenTable, ensureTable } from './migration'
import { schemaOf, type Column, type Row, type TableName } from './schema'
import {
  columnOf,
  columnsOf,
  comparison,
  equality,
  insert,
  insertAll,
  insertComplete,
  quoted,
  remove,
  textOf,
  update,
  type Sets,
  type Where,
} from './statements'

export interface Paging {
  MaxResultCount?: number
  SkipCount?: number
}

const statementOf = (sql: string | Statement) => (typeof sql === 'string' ? { sql } : sql)

/** Runs one or several statements, in order. Values must be in `values`, never in the text. */
export async function executeSQL(statements: string | Statement | (string | Statement)[]) {
  await run([statements].flat().map(statementOf))
}

export async function selectSQL(select: string | Statement): Promise<Cells[]> {
  return (await run([statementOf(select)]))[0]
}

export function findTable(name: string, { operator = '=' }: { operator?: '=' | 'like' } = {}) {
  if (operator !== '=' && operator !== 'like') throw new Error(`不支持的条件 ${operator}`)
  return selectSQL({ sql: `SELECT * FROM sqlite_master WHERE type = 'table' AND name ${operator} ?`, values: [name] })
}

export const isTableExist = async (name: string) => (await findTable(name)).length > 0

/** An order that is already stored keeps its count; only fields that the office decides are updated. */
function saveOrder(order: object): Statement[] {
  const values: Record<string, string> = { ...columnsOf('stocktaking', order), isLocal: 'false' }
  const sameBill = equality('stocktaking', { billCode: values.billCode })
  const decided = ['firstCheckStatus', 'stockId', 'stockName', 'firstCounter', 'zoning', 'secondCountEnabled'] as const
  const changes = decided.filter((key) => key in values).map((key) => ({ key, value: values[key] }))
  return [
    ...(changes.length ? [update('stocktaking', changes, { billCode: values.billCode })] : []),
    insert('stocktaking', values, { unless: sameBill }),
  ]
}

/**
 * Stores a record or a list of them, all or none; fields that the table doesn't have are left out. A product replaces the
 * stored one, an order updates it, and any other row that conflicts with a stored one is dropped, or replaces it with
 * `replace`.
 */
export async function insertSql(
  table: TableName,
  data: object | readonly object[],
  { replace = table === 'product' } = {},
) {
  const records = Array.isArray(data) ? data : [data]
  if (!records.length) return
  await ensureTable(table)
  if (table === 'stocktaking') return store(records.flatMap(saveOrder))
  const rows = records.map((record) => columnsOf(table, record))
  // Storing a page of a download takes long on a slow device, so the screen is updated in between.
  if (rows.length > 100) await new Promise((resolve) => setTimeout(resolve))
  await store(insertAll(table, rows, { replace }))
}

/** Stores many rows, all or none. Every column gets a value, and a row that conflicts with a stored one is dropped. */
export async function insertSqlBatch(table: TableName, rows: readonly object[]) {
  if (!Array.isArray(rows) || !rows.length) return
  if (table === 'stocktaking') return insertSql(table, rows)
  await createOrOpenTable(table)
  await store(insertComplete(table, rows))
}

/** The matching rows; with `MaxResultCount` one page of them and their total. The newest orders come first. */
export function selectInformation<T extends TableName>(
  table: T,
  where: Where<T> | undefined,
  paging: Paging & { MaxResultCount: number },
): Promise<{ data: Row<T>[]; total: number }>
export function selectInformation<T extends TableName>(table: T, where?: Where<T>): Promise<Row<T>[]>
export async function selectInformation<T extends TableName>(table: T, where: Where<T> = [], paging: Paging = {}) {
  schemaOf(table, '错误查询')
  await ensureTable(table)
  const { sql, values } = comparison(table, where)
  const from = `FROM ${quoted(table)}${sql}`
  const rowsSql = `SELECT * ${from} ORDER BY ${table === 'stocktaking' ? 'id DESC' : 'rowid'}`
  if (!paging.MaxResultCount) return (await run([{ sql: rowsSql, values }]))[0] as Row<T>[]
  const page = [textOf(paging.MaxResultCount), textOf(paging.SkipCount ?? 0)]
  const [data, [{ total }]] = await run([
    { sql: `${rowsSql} LIMIT ? OFFSET ?`, values: [...values, ...page] },
    { sql: `SELECT count(*) AS total ${from}`, values },
  ])
  return { data: data as Row<T>[], total }
}

/** Changes the matching rows; without conditions all of them. A list matches any of its values. */
export async function modifyInformation<T extends TableName>(table: T, sets: Sets<T>, where: Where<T> = []) {
  schemaOf(table, '表名不可为空')
  const change = update(table, sets, where)
  await ensureTable(table)
  await run([change])
}

/** Deletes the matching rows; without conditions all of them. A list matches any of its values. */
export async function deleteInformation<T extends TableName>(table: T, where: Where<T> = []) {
  schemaOf(table, '错误删除')
  await ensureTable(table)
  await run([remove(table, where)])
}

/** The sum of a column over the matching rows. */
export async function queryTotal<T extends TableName>(
  table: T,
  column: Column<T>,
  where: Where<T> = [],
): Promise<number> {
  await ensureTable(table)
  const { sql, values } = comparison(table, where)
  const [[{ total }]] = await run([
    { sql: `SELECT round(total(${columnOf(table, column)}), 6) AS total FROM ${quoted(table)}${sql}`, values },
  ])
  return Number(total)
}
