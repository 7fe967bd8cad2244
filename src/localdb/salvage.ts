import { mainFile } from './connection'
import type { Cells } from './drivers/driver'
import { isDamaged, query } from './files'
import { quoted } from './statements'

/** The next row that can be read after a damaged place. */
async function afterDamage(file: string, table: string, from: number) {
  const readable = (row: number) =>
    query(file, `SELECT rowid FROM main.${table} WHERE rowid >= ? ORDER BY rowid LIMIT 1`, [String(row)]).then(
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

/**
 * Goes through the rows of a table that may be damaged: in order, in smaller and smaller steps before a damaged place, and on
 * after it. `take` gets the first row and the number of rows, and returns the last row that it has taken.
 */
async function eachReadable(
  file: string,
  table: string,
  take: (from: number, count: number) => Promise<number | undefined>,
) {
  let from: number | undefined = 0
  let step = 1024
  while (from !== undefined) {
    try {
      const last = await take(from, step)
      if (last === undefined || last < from) return
      from = last + 1
    } catch (error) {
      if (!isDamaged(error)) throw error
      if (step === 1) from = await afterDamage(file, table, from)
      step = step === 1 ? 1024 : step / 2
    }
  }
}

/** All rows of a table that can still be read. */
export async function readableRows(file: string, name: string, take: (row: Cells) => void) {
  const table = quoted(name)
  await eachReadable(file, table, async (from, count) => {
    const sql = `SELECT rowid AS "row", * FROM main.${table} WHERE rowid >= ? ORDER BY rowid LIMIT ?`
    const rows = await query(file, sql, [from, count].map(String))
    for (const row of rows) take(row)
    return rows.length ? Number(rows[rows.length - 1].row) : undefined
  })
}

async function copyRows(name: string) {
  const table = quoted(name)
  const columns = [
    'rowid',
    ...(await query(mainFile, 'SELECT name FROM pragma_table_info(?)', [name])).map((column) =>
      quoted(String(column.name)),
    ),
  ].join()
  const copy = `INSERT OR IGNORE INTO salvage.${table} (${columns}) SELECT ${columns} FROM main.${table} WHERE rowid >= ? ORDER BY rowid LIMIT ?`
  await eachReadable(mainFile, table, async (from, count) => {
    await query(mainFile, copy, [from, count].map(String))
    const [{ last }] = await query(mainFile, `SELECT max(rowid) AS last FROM salvage.${table}`)
    return last === null ? undefined : Number(last)
  })
}

/** Copies everything that is still readable from a damaged database: SQLite's own copy stops at the first error. */
export async function copyReadable(target: string) {
  await query(mainFile, 'ATTACH ? AS salvage', [target])
  try {
    const parts = await query(
      mainFile,
      "SELECT type, name, sql FROM main.sqlite_master WHERE sql IS NOT NULL AND name NOT LIKE 'sqlite_%' ORDER BY type DESC",
    )
    for (const { type, name, sql } of parts) {
      // SQLite stores the statement in this form, however it was typed.
      await query(mainFile, String(sql).replace(/^CREATE (TABLE|INDEX|UNIQUE INDEX) /, 'CREATE $1 salvage.'))
      if (type === 'table') await copyRows(String(name))
    }
  } finally {
    await query(mainFile, 'DETACH salvage')
  }
}
