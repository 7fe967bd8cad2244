import { run } from './connection'
import type { Statement } from './drivers/driver'
import { ensureTable } from './migration'

/*
 * What this device has submitted of an order, line by line: it tells what is new since, what has changed, and whose
 * pieces the back end holds.
 */

/** The same fields of a counted line and of a sent one, so that they can be compared. Lines without pieces are as good as none. */
const now = "SELECT locationCode, skuId, coalesce(batchNo, '') AS batchNo, firstQty, coalesce(productUniqueCode, '') AS codes FROM stocktakingDetail WHERE billCode = ? AND firstQty <> 0"
const then = 'SELECT locationCode, skuId, batchNo, firstQty, productUniqueCode AS codes FROM stocktakingSentLine WHERE billCode = ? AND firstQty <> 0'

const ready = () => Promise.all([ensureTable('stocktakingDetail'), ensureTable('stocktakingSentLine')])

/** Joins a line of a submission (`line`) with what was taken of it before (`before`). */
export const joinSent =
  'LEFT JOIN stocktakingSentLine AS before ON before.billCode = line.billCode AND before.locationCode = line.locationCode ' +
  "AND before.skuId = line.skuId AND before.batchNo = coalesce(line.batchNo, '')"

/** The back end has taken this page. What is added never makes a number smaller. */
export function rememberSent(billCode: string, size: number, page: number, isAdded: boolean): Statement {
  const lines = 'SELECT * FROM stocktakingSubmissionLine WHERE billCode = ? ORDER BY rowid LIMIT ? OFFSET ?'
  return {
    sql:
      'INSERT OR REPLACE INTO stocktakingSentLine (billCode, locationCode, skuId, batchNo, skuCode, barcode, firstQty, productUniqueCode, taken) ' +
      "SELECT line.billCode, line.locationCode, line.skuId, coalesce(line.batchNo, ''), line.skuCode, line.barcode, line.firstQty, " +
      `coalesce(line.productUniqueCode, ''), ${isAdded ? 'max(coalesce(before.taken, 0), line.firstQty)' : 'line.firstQty'} FROM (${lines}) AS line ${joinSent}`,
    values: [billCode, String(size), String((page - 1) * size)],
  }
}

/** The user knows of the lines that he has deleted since he sent them. */
export const settleDeleted = (billCode: string, zones: string[]): Statement => ({
  sql:
    `UPDATE stocktakingSentLine SET firstQty = NULL WHERE billCode = ? AND locationCode IN (${zones.map(() => '?').join()}) AND NOT EXISTS ` +
    '(SELECT 1 FROM stocktakingSubmissionLine AS line WHERE line.billCode = stocktakingSentLine.billCode AND line.locationCode = stocktakingSentLine.locationCode ' +
    "AND line.skuId = stocktakingSentLine.skuId AND coalesce(line.batchNo, '') = stocktakingSentLine.batchNo)",
  values: [billCode, ...zones],
})

export interface CountedPlace {
  /** A zone, or '' for the lines outside. */
  locationCode: string
  qty: number
  isSent: boolean
  /** Counted, changed or deleted since it was sent. */
  isChanged: boolean
}

/** Where this device has counted something of an order, and what the back end knows of it. */
export async function countedPlaces(billCode: string): Promise<CountedPlace[]> {
  await ready()
  const sql =
    `WITH now AS (${now}), sent AS (${then}), changed AS (SELECT locationCode FROM (SELECT * FROM now EXCEPT SELECT * FROM sent) ` +
    'UNION SELECT locationCode FROM (SELECT * FROM sent EXCEPT SELECT * FROM now)) ' +
    'SELECT locationCode, (SELECT total(firstQty) FROM now WHERE now.locationCode = place.locationCode) AS qty, ' +
    'locationCode IN (SELECT locationCode FROM sent) AS isSent, locationCode IN (SELECT locationCode FROM changed) AS isChanged ' +
    'FROM (SELECT locationCode FROM now UNION SELECT locationCode FROM sent) AS place'
  const [rows] = await run([{ sql, values: [billCode, billCode] }])
  return rows.map((row) => ({ locationCode: String(row.locationCode), qty: Number(row.qty), isSent: !!row.isSent, isChanged: !!row.isChanged }))
}

/** Lines of these zones that hold less than what was sent of them, and how many pieces less. */
export async function loweredSince(billCode: string, zones: string[]): Promise<{ lines: number; pieces: number }> {
  await ready()
  const sql =
    'SELECT count(*) AS lines, total(sent.taken - coalesce(now.firstQty, 0)) AS pieces FROM stocktakingSentLine AS sent ' +
    'LEFT JOIN stocktakingDetail AS now ON now.billCode = sent.billCode AND now.locationCode = sent.locationCode AND now.skuId = sent.skuId ' +
    `AND coalesce(now.batchNo, '') = sent.batchNo WHERE sent.billCode = ? AND sent.locationCode IN (${zones.map(() => '?').join()}) ` +
    'AND sent.taken > coalesce(now.firstQty, 0)'
  const [[row]] = await run([{ sql, values: [billCode, ...zones] }])
  return { lines: Number(row.lines), pieces: Number(row.pieces) }
}

/** How many pieces of each SKU outside zones the back end has from this device: 0 for those that it has only listed here. */
export async function ownPieces(billCode: string): Promise<Map<number, number>> {
  await ready()
  const sql =
    "SELECT now.skuId, total(sent.taken) AS taken FROM stocktakingDetail AS now LEFT JOIN stocktakingSentLine AS sent ON sent.billCode = now.billCode AND sent.locationCode = '' " +
    "AND sent.skuId = now.skuId AND sent.batchNo = coalesce(now.batchNo, '') WHERE now.billCode = ? AND now.locationCode = '' GROUP BY now.skuId"
  const [rows] = await run([{ sql, values: [billCode] }])
  return new Map(rows.map((row) => [Number(row.skuId), Number(row.taken)]))
}
