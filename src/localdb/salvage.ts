import { connect, mainFile } from './connection'
import type { Cells, DbError } from './drivers/driver'
import { quoted } from './statements'

const query = async (sql: string, values?: string[]): Promise<Cells[]> =>
  (await (await connect()).run(mainFile, [{ sql, values }]))[0]

/** The next row that can be read after a damaged place. */
async function afterDamage(table: string, from: number) {
  const readable = (row: number) =>
    query(`SELECT rowid FROM main.${table} WHERE rowid >= ? ORDER BY rowid LIMIT 1`, [String(row)]).then(
      () => true,
      () => false,
    )
  let [bad, good] = [0, 1]
  while (!(await readable(from + good))) {
    if (good > 2 ** 40) return undefined
    ;[bad, good] = [good, good * 2]
  }
  while (good - bad > 1) {
    const middle = Math.floor((bad + good) / 2)
    if (await readable(from + middle)) good = middle
    else bad = middle
  }
  return from + good
}

/** Copies a table's rows in order, in smaller and smaller steps before a damaged place, and continues after it. */
async function copyRows(name: string) {
  const table = quoted(name)
  const columns = [
    'rowid',
    ...(await query('SELECT name FROM pragma_table_info(?)', [name])).map((column) => quoted(String(column.name))),
  ].join()
  const copy = `INSERT OR IGNORE INTO salvage.${table} (${columns}) SELECT ${columns} FROM main.${table} WHERE rowid >= ? ORDER BY rowid LIMIT ?`
  let from: number | undefined = 0
  let step = 1024
  while (from !== undefined) {
    try {
      await query(copy, [from, step].map(String))
      const [{ last }] = await query(`SELECT max(rowid) AS last FROM salvage.${table}`)
      if (last === null || Number(last) < from) return
      from = Number(last) + 1
    } catch (error) {
      if ((error as DbError).code !== 'damaged') throw error
      if (step === 1) from = await afterDamage(table, from)
      step = step === 1 ? 1024 : step / 2
    }
  }
}

/** Copies everything that is still readable from a damaged database: SQLite's own copy stops at the first error. */
export async function copyReadable(target: string) {
  await query('ATTACH ? AS salvage', [target])
  try {
    const parts = await query(
      "SELECT type, name, sql FROM main.sqlite_master WHERE sql IS NOT NULL AND name NOT LIKE 'sqlite_%' ORDER BY type DESC",
    )
    for (const { type, name, sql } of parts) {
      // SQLite stores the statement in this form, however it was typed.
      await query(String(sql).replace(/^CREATE (TABLE|INDEX|UNIQUE INDEX) /, 'CREATE $1 salvage.'))
      if (type === 'table') await copyRows(String(name))
    }
  } finally {
    await query('DETACH salvage')
  }
}
