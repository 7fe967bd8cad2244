import type { Statement } from './drivers/driver'
import { hasDid, schemaOf, type Column, type TableName } from './schema'

const operators = ['=', '<>', '!=', '<', '<=', '>', '>=', 'is', 'is not', 'like', 'not like'] as const

export interface SqlCondition<T extends TableName = TableName> {
  key: Column<T>
  value: unknown
  /** "=" by default. */
  operator?: (typeof operators)[number]
  /** Ignores the case of ASCII letters. */
  collateNocase?: boolean
}

export interface SetItem<T extends TableName = TableName> {
  key: Column<T>
  value: unknown
}

export type Values<T extends TableName> = { [K in Column<T>]?: unknown }

/** Selects rows: `{ billCode, locationCode: '' }`, or a list of conditions where "=" isn't enough. All must hold; none means every row. */
export type Where<T extends TableName> = readonly SqlCondition<T>[] | Values<T>

/** The values to write: `{ firstQty: 3 }`, or a list. */
export type Sets<T extends TableName> = readonly SetItem<T>[] | Values<T>

/** Every value is passed as text; the column's type decides how it is stored. */
export function textOf(value: unknown): string {
  if (Array.isArray(value))
    return value.map((item) => (item === null || item === undefined ? '' : textOf(item))).join(',')
  if (value === null || value === undefined) return 'null'
  return typeof value === 'object' ? JSON.stringify(value) : String(value)
}

export const quoted = (name: string) => `"${name.replaceAll('"', '""')}"`

export function columnOf(table: TableName, key: string) {
  if (!Object.hasOwn(schemaOf(table).cols, key) && !(key === 'DID' && hasDid(table)))
    throw new Error(`${table} 没有字段 ${key}`)
  return quoted(key)
}

const itemsOf = <T extends TableName>(given: Where<T>) =>
  (Array.isArray(given) ? given : Object.entries(given).map(([key, value]) => ({ key, value }))) as SqlCondition<T>[]

type Fragment = Required<Statement>

function joined(parts: Fragment[], between: string, before = ''): Fragment {
  return {
    sql: parts.length ? before + parts.map((part) => part.sql).join(between) : '',
    values: parts.flatMap((part) => part.values),
  }
}

/** The conditions for reading. They may have operators, and a list is compared as its joined text. */
export function comparison<T extends TableName>(table: T, where: Where<T>): Fragment {
  const parts = itemsOf(where).map(({ key, value, operator = '=', collateNocase }) => {
    if (!operators.includes(operator)) throw new Error(`不支持的条件 ${operator}`)
    return {
      sql: `${columnOf(table, key)} ${operator} ?${collateNocase ? ' COLLATE NOCASE' : ''}`,
      values: [textOf(value)],
    }
  })
  return joined(parts, ' AND ', ' WHERE ')
}

/** The conditions for changing and deleting. The operator is always "=", and a list means any of its values. */
export function equality<T extends TableName>(table: T, where: Where<T>): Fragment {
  const parts = itemsOf(where).map(({ key, value }) => {
    const values = Array.isArray(value) ? value.map(textOf) : [textOf(value)]
    return { sql: `${columnOf(table, key)} IN (${values.map(() => '?').join()})`, values }
  })
  return joined(parts, ' AND ', ' WHERE ')
}

export function update<T extends TableName>(table: T, sets: Sets<T>, where: Where<T>): Fragment {
  const assignments = itemsOf(sets).map(({ key, value }) => ({
    sql: `${columnOf(table, key)} = ?`,
    values: [textOf(value)],
  }))
  if (!assignments.length) throw new Error('修改集合不可为空')
  return joined([joined(assignments, ', ', `UPDATE ${quoted(table)} SET `), equality(table, where)], '')
}

export function remove<T extends TableName>(table: T, where: Where<T>): Fragment {
  const { sql, values } = equality(table, where)
  return { sql: `DELETE FROM ${quoted(table)}${sql}`, values }
}

/** The fields of a record that are columns of the table; scanned lines have their unique codes in `uniqueList`. */
export function columnsOf(table: TableName, record: object): Record<string, string> {
  const values: Record<string, string> = {}
  for (const name of Object.keys(schemaOf(table).cols)) {
    const value = (record as Record<string, unknown>)[name]
    if (value !== undefined) values[name] = textOf(value)
  }
  const { uniqueList } = record as { uniqueList?: { productUniqueCode: string }[] }
  if (Array.isArray(uniqueList) && uniqueList.length)
    values.productUniqueCode = textOf(uniqueList.map((item) => item.productUniqueCode))
  return values
}

/** A value for every column of the table. */
export const completeRow = (table: TableName, record: object): Record<string, string> =>
  Object.fromEntries(
    Object.keys(schemaOf(table).cols).map((name) => [name, textOf((record as Record<string, unknown>)[name] ?? '')]),
  )

/** Inserts one row, or drops it when it conflicts with a stored one. `unless`: also dropped when such a row exists. */
export function insert(
  table: TableName,
  values: Record<string, string>,
  { replace = false, unless }: { replace?: boolean; unless?: Fragment } = {},
): Fragment {
  const into = `INSERT OR ${replace ? 'REPLACE' : 'IGNORE'} INTO ${quoted(table)} (${Object.keys(values).map(quoted).join()})`
  const marks = Object.keys(values)
    .map(() => '?')
    .join()
  return {
    sql: unless
      ? `${into} SELECT ${marks} WHERE NOT EXISTS (SELECT 1 FROM ${quoted(table)}${unless.sql})`
      : `${into} VALUES (${marks})`,
    values: [...Object.values(values), ...(unless?.values ?? [])],
  }
}

/** Old devices accept no more values in one statement. */
const mostValues = 999

/** Inserts many rows. Neighbours with the same columns share a statement, since building its text costs more than their values. */
export function insertAll(
  table: TableName,
  rows: readonly Record<string, string>[],
  { replace = false } = {},
): Fragment[] {
  const statements: Fragment[] = []
  for (let at = 0, end = 0; at < rows.length; at = end) {
    const names = Object.keys(rows[at])
    const columns = names.join()
    const last = Math.min(rows.length, at + Math.floor(mostValues / names.length))
    for (end = at + 1; end < last && Object.keys(rows[end]).join() === columns;) end++
    const { sql } = insert(table, rows[at], { replace })
    const more = `,(${names.map(() => '?').join()})`.repeat(end - at - 1)
    statements.push({ sql: sql + more, values: rows.slice(at, end).flatMap((row) => Object.values(row)) })
  }
  return statements
}

/** Many rows with a value for every column. It is fast, since a download writes hundreds of rows at once while the user works. */
export function insertComplete(table: TableName, records: readonly object[]): Fragment[] {
  const names = Object.keys(schemaOf(table).cols)
  const size = Math.floor(mostValues / names.length)
  const { sql } = insert(table, completeRow(table, {}))
  const anotherRow = `,(${names.map(() => '?').join()})`
  const valuesOf = (record: object) => names.map((name) => textOf((record as Record<string, unknown>)[name] ?? ''))
  const statements: Fragment[] = []
  for (let at = 0; at < records.length; at += size) {
    const some = records.slice(at, at + size)
    statements.push({ sql: sql + anotherRow.repeat(some.length - 1), values: some.flatMap(valuesOf) })
  }
  return statements
}

/** The columns of the table's unique key. */
export const keyOf = (table: TableName) => schemaOf(table).uniqueKeys?.split(', ') ?? []

export function createTable(table: TableName): Statement[] {
  const { cols, uniqueKeys } = schemaOf(table)
  const key = keyOf(table)
  // Versions from before a column became part of the key don't fill it. Without a default their rows would never
  // conflict, since no NULL equals another.
  const parts = Object.entries(cols).map(
    ([name, type]) => `${quoted(name)} ${type}${type === 'TEXT' && key.includes(name) ? " DEFAULT ''" : ''}`,
  )
  if (hasDid(table)) parts.unshift('"DID" INTEGER PRIMARY KEY AUTOINCREMENT')
  if (uniqueKeys) parts.push(`UNIQUE (${uniqueKeys})`)
  return [{ sql: `CREATE TABLE IF NOT EXISTS ${quoted(table)} (${parts.join(', ')})` }, ...createIndexes(table)]
}

export const createIndexes = (table: TableName): Statement[] =>
  Object.entries(schemaOf(table).indexes ?? {}).map(([name, columns]) => ({
    sql: `CREATE INDEX IF NOT EXISTS ${quoted(name)} ON ${quoted(table)} (${columns})`,
  }))
