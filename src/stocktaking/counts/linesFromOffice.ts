import { completeRow, ensureTable, insertAll, remove, run, store, update, type Statement } from '@/localdb'
import { isNew, joinSent } from './sentLines'

/*
 * Lines of an order that come from the back end carry what all devices have submitted. Who goes on counting in them
 * must not submit those pieces once more.
 */

const ready = () => Promise.all([ensureTable('stocktakingDetail'), ensureTable('stocktakingSentLine')])

const noted = ['billCode', 'skuId', 'batchNo', 'skuCode', 'barcode', 'productUniqueCode', 'firstQty'] as const
/** Old devices take no more than 999 values in one statement. */
const notedAtOnce = Math.floor(999 / noted.length)

/** Notes what the back end holds of these lines, but for those that stand on the device already. */
function noteTaken(rows: Record<string, string>[]): Statement[] {
  const statements: Statement[] = []
  for (let at = 0; at < rows.length; at += notedAtOnce) {
    const some = rows.slice(at, at + notedAtOnce)
    const values = some.map(() => `(${noted.map(() => '?').join()})`).join()
    const sql =
      "INSERT OR REPLACE INTO stocktakingSentLine (billCode, skuId, batchNo, skuCode, barcode, productUniqueCode, taken, locationCode) SELECT *, '' " +
      `FROM (VALUES ${values}) WHERE NOT EXISTS (SELECT 1 FROM stocktakingDetail AS line WHERE line.billCode = column1 AND line.locationCode = '' ` +
      "AND line.skuId = column2 AND coalesce(line.batchNo, '') = column3)"
    statements.push({ sql, values: some.flatMap((row) => noted.map((name) => row[name])) })
  }
  return statements
}

/**
 * Adds lines outside zones as the back end has them; one that stands here already stays as it is. `replaced`: they come
 * in place of all lines of the order, or of those outside zones.
 */
export async function addLinesFromOffice(
  billCode: string,
  lines: readonly object[],
  replaced?: 'all' | 'outsideZones',
) {
  await ready()
  const rows = lines.map((line) => completeRow('stocktakingDetail', { ...line, billCode, locationCode: '' }))
  const place = { billCode, ...(replaced === 'outsideZones' && { locationCode: '' }) }
  await store([
    ...(replaced ? [remove('stocktakingDetail', place), remove('stocktakingSentLine', place)] : []),
    ...noteTaken(rows.map((row) => ({ ...row, firstQty: String(Number(row.firstQty) || 0) }))),
    ...insertAll('stocktakingDetail', rows),
  ])
}

/** The order is about another warehouse now: what was counted is compared with that one's books, as far as `lines` know them. */
export async function takeBooks(
  billCode: string,
  lines: readonly { skuId: number; batchNo?: string; invQty?: number }[],
) {
  await ready()
  const difference = "CASE WHEN typeof(firstQty) IN ('integer', 'real') THEN firstQty - ? END"
  await store([
    update('stocktakingDetail', { invQty: null, firstDiffQty: null }, { billCode }),
    ...lines.map(({ skuId, batchNo, invQty }) => ({
      sql: `UPDATE stocktakingDetail SET invQty = ?, firstDiffQty = ${difference} WHERE billCode = ? AND skuId = ? AND coalesce(batchNo, '') = ?`,
      values: [invQty ?? 0, invQty ?? 0, billCode, skuId, batchNo ?? ''].map(String),
    })),
  ])
}

/** Whether lines outside zones hold something that the back end lacks. */
export async function hasNewCounts(billCode: string): Promise<boolean> {
  await ready()
  const sql = `SELECT 1 FROM stocktakingDetail AS line ${joinSent} WHERE line.billCode = ? AND line.locationCode = '' AND ${isNew} LIMIT 1`
  return (await run([{ sql, values: [billCode] }]))[0].length > 0
}
