import {
  completeRow,
  ensureTable,
  insertAll,
  insertSqlBatch,
  remove,
  run,
  store,
  update,
  type Statement,
} from '@/localdb'
import { submittedCodes } from './lines'
import { withDifference } from './recording'
import { lineChangedSql, joinSentSql } from './sentLines'

/*
 * Lines of an order that come from the back end contain the pieces submitted by all devices. A device that continues to
 * count them must not submit those pieces again.
 */

const ready = () =>
  Promise.all([
    ensureTable('stocktakingDetail'),
    ensureTable('stocktakingSentLine'),
    ensureTable('stocktakingSubmission'),
  ])

const notedColumns = ['billCode', 'skuId', 'batchNo', 'skuCode', 'barcode', 'productUniqueCode', 'firstQty'] as const
/** Old devices accept at most 999 values in one statement. */
const rowsPerStatement = Math.floor(999 / notedColumns.length)

/** Notes what the back end has of these lines, except for those that are already on the device. */
function noteTaken(rows: Record<string, string>[]): Statement[] {
  const statements: Statement[] = []
  for (let at = 0; at < rows.length; at += rowsPerStatement) {
    const chunk = rows.slice(at, at + rowsPerStatement)
    const values = chunk.map(() => `(${notedColumns.map(() => '?').join()})`).join()
    const sql =
      "INSERT OR REPLACE INTO stocktakingSentLine (billCode, skuId, batchNo, skuCode, barcode, productUniqueCode, taken, locationCode) SELECT *, '' " +
      `FROM (VALUES ${values}) WHERE NOT EXISTS (SELECT 1 FROM stocktakingDetail AS line WHERE line.billCode = column1 AND line.locationCode = '' ` +
      "AND line.skuId = column2 AND coalesce(line.batchNo, '') = column3)"
    statements.push({ sql, values: chunk.flatMap((row) => notedColumns.map((name) => row[name])) })
  }
  return statements
}

/**
 * Adds lines outside zones with the back end's values; an existing line isn't changed. With `replaced`, they replace
 * all lines of the order, which starts again, or only those outside zones.
 */
export async function addLinesFromOffice(
  billCode: string,
  lines: readonly object[],
  replaced?: 'all' | 'outsideZones',
) {
  await ready()
  const rows = lines.map((line) => {
    const productUniqueCode = submittedCodes({ ...line })
    return completeRow('stocktakingDetail', { ...line, productUniqueCode, billCode, locationCode: '' })
  })
  const place = { billCode, ...(replaced === 'outsideZones' && { locationCode: '' }) }
  await store([
    ...(replaced ? [remove('stocktakingDetail', place), remove('stocktakingSentLine', place)] : []),
    ...(replaced === 'all' ? [remove('stocktakingSubmission', { billCode })] : []),
    ...noteTaken(rows.map((row) => ({ ...row, firstQty: String(Number(row.firstQty) || 0) }))),
    ...insertAll('stocktakingDetail', rows),
  ])
}

/**
 * Adds a count of 0 for other batches of goods that were counted here, if this device has found none of the batch. A
 * batch without a count would keep its stock. Existing lines and the record of submitted pieces aren't changed.
 */
export const addEmptyBatches = (billCode: string, lines: readonly { invQty: number; [column: string]: unknown }[]) =>
  insertSqlBatch(
    'stocktakingDetail',
    lines.map((line) => ({
      ...line,
      ...withDifference(0, line.invQty),
      specName: line.spec ?? line.specName,
      productUniqueCode: '',
      billCode,
      locationCode: '',
    })),
  )

/**
 * The order now belongs to another warehouse or time, so the counts are compared with the books of that warehouse or
 * time, as far as `lines` contains them.
 */
export async function setBookedQuantities(
  billCode: string,
  lines: readonly { skuId: number; batchNo?: string; invQty?: number }[],
) {
  await ready()
  const [rows] = await run([
    { sql: 'SELECT DISTINCT locationCode FROM stocktakingDetail WHERE billCode = ?', values: [billCode] },
  ])
  // The statement names the places, because it would otherwise search the whole order.
  const places = rows.map(({ locationCode }) => String(locationCode))
  const inPlaces = `locationCode IN (${places.map(() => '?').join()})`
  const difference = "CASE WHEN typeof(firstQty) IN ('integer', 'real') THEN round(firstQty - ?, 6) END"
  await store([
    update('stocktakingDetail', { invQty: null, firstDiffQty: null }, { billCode }),
    ...lines.map(({ skuId, batchNo, invQty }) => ({
      sql: `UPDATE stocktakingDetail SET invQty = ?, firstDiffQty = ${difference} WHERE billCode = ? AND ${inPlaces} AND skuId = ? AND coalesce(batchNo, '') = ?`,
      values: [invQty ?? 0, invQty ?? 0, billCode, ...places, skuId, batchNo ?? ''].map(String),
    })),
  ])
}

/** Whether lines outside zones have counts that the back end doesn't have. */
export async function hasNewCounts(billCode: string): Promise<boolean> {
  await ready()
  const sql = `SELECT 1 FROM stocktakingDetail AS line ${joinSentSql} WHERE line.billCode = ? AND line.locationCode = '' AND ${lineChangedSql} LIMIT 1`
  return (await run([{ sql, values: [billCode] }]))[0].length > 0
}
