import { isDamaged, tablesOf } from './files'
import { readableRows } from './salvage'
import { qtyColumnOf, scanWork, type ScanWork, type TableName } from './schema'
import { keyOf } from './statements'

/** The tables with what users have counted, and the column of its quantity. */
const countedTables: [table: TableName, qty: string][] = [
  ['stocktakingDetail', 'firstQty'],
  ...(Object.keys(scanWork) as ScanWork[]).map((work): [TableName, string] => [`${work}ScanCache`, qtyColumnOf(work)]),
]

/** The quantity of each line, by its table and key. */
export type CountedLines = Map<string, number>

/** The counted lines in a database file, as far as they can be read. Lines that are only listed don't count. */
export async function countedLines(file: string): Promise<CountedLines> {
  const lines: CountedLines = new Map()
  const tables: string[] = await tablesOf(file).catch((error) => {
    if (isDamaged(error)) return []
    throw error
  })
  for (const [table, column] of countedTables.filter(([name]) => tables.includes(name))) {
    const key = keyOf(table)
    await readableRows(file, table, (row) => {
      const qty = Number(row[column]) || 0
      if (qty) lines.set(JSON.stringify([table, ...key.map((name) => row[name] ?? '')]), qty)
    })
  }
  return lines
}

/** How many of `lines` are missing in `others`, or have another quantity there. */
export const lackedBy = (others: CountedLines, lines: CountedLines) =>
  [...lines].filter(([key, qty]) => others.get(key) !== qty).length
