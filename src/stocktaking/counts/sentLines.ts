import { rounded } from '@/common'
import { ensureTable, run, type Statement } from '@/localdb'
import { codesIn } from './lines'

/*
 * What the back end has of an order's lines, as far as this device knows. This shows what is new, what has changed, and
 * whose pieces are there.
 */

const tables = ['stocktakingDetail', 'stocktakingSentLine', 'stocktakingSubmissionLine'] as const
const ready = () => Promise.all(tables.map(ensureTable))

/** Joins a line (`line`), counted or being sent, with what was accepted of it before (`before`). */
export const joinSentSql = `
  LEFT JOIN stocktakingSentLine AS before
    ON before.billCode = line.billCode
    AND before.locationCode = line.locationCode
    AND before.skuId = line.skuId
    AND before.batchNo = coalesce(line.batchNo, '')`

const qty = 'CAST(coalesce(line.firstQty, 0) AS REAL)'

/** The line differs from what this device has submitted or downloaded. */
export const lineChangedSql = `(
  ${qty} <> coalesce(before.firstQty, before.taken, 0)
  OR coalesce(line.productUniqueCode, '') <> coalesce(before.productUniqueCode, '')
)`

/** Notes that the back end has accepted this page. Added pieces never lower a number. */
export function rememberSent(billCode: string, size: number, page: number, isAdded: boolean): Statement {
  const taken = isAdded ? 'max(coalesce(before.taken, 0), line.firstQty)' : 'line.firstQty'
  return {
    sql: `
      INSERT OR REPLACE INTO stocktakingSentLine
        (billCode, locationCode, skuId, batchNo, skuCode, barcode, firstQty, productUniqueCode, taken)
      SELECT line.billCode, line.locationCode, line.skuId, coalesce(line.batchNo, ''), line.skuCode, line.barcode,
        line.firstQty, coalesce(line.productUniqueCode, ''), ${taken}
      FROM (SELECT * FROM stocktakingSubmissionLine WHERE billCode = ? ORDER BY rowid LIMIT ? OFFSET ?) AS line
      ${joinSentSql}`,
    values: [billCode, String(size), String((page - 1) * size)],
  }
}

/**
 * Forgets deleted lines after the user has been informed about them. `isReplaced` means that the submission has
 * replaced these zones, so the back end no longer has any of their pieces.
 */
export const settleDeleted = (billCode: string, zones: string[], isReplaced: boolean): Statement => ({
  sql: `
    UPDATE stocktakingSentLine SET firstQty = NULL${isReplaced ? ", taken = 0, productUniqueCode = ''" : ''}
    WHERE billCode = ? AND locationCode IN (${zones.map(() => '?').join()}) AND NOT EXISTS (
      SELECT 1 FROM stocktakingSubmissionLine AS line
      WHERE line.billCode = stocktakingSentLine.billCode
        AND line.locationCode = stocktakingSentLine.locationCode
        AND line.skuId = stocktakingSentLine.skuId
        AND coalesce(line.batchNo, '') = stocktakingSentLine.batchNo
    )`,
  values: [billCode, ...zones],
})

export interface CountedPlace {
  /** A zone, or '' for the lines outside. */
  locationCode: string
  /** Pieces that the back end doesn't have yet. */
  newQty: number
  /** This device has submitted lines of the place. */
  isSent: boolean
  /** Counted, changed or deleted since it was submitted or downloaded. */
  isChanged: boolean
}

/** The zones of an order in which this device has counted, and what the back end knows of them. */
export async function countedPlaces(billCode: string): Promise<CountedPlace[]> {
  await ready()
  const counted = `
    SELECT line.locationCode,
      abs(${qty} - coalesce(before.taken, 0)) AS newQty,
      coalesce(before.firstQty, 0) <> 0 AS isSent,
      ${lineChangedSql} AS isChanged
    FROM stocktakingDetail AS line ${joinSentSql}
    WHERE line.billCode = ?`
  const deleted = `
    SELECT locationCode, 0, 1, 1 FROM stocktakingSentLine AS before
    WHERE billCode = ? AND firstQty <> 0 AND NOT EXISTS (
      SELECT 1 FROM stocktakingDetail AS line
      WHERE line.billCode = before.billCode
        AND line.locationCode = before.locationCode
        AND line.skuId = before.skuId
        AND coalesce(line.batchNo, '') = before.batchNo
    )`
  const sql = `
    SELECT locationCode, total(newQty) AS newQty, max(isSent) AS isSent, max(isChanged) AS isChanged
    FROM (${counted} UNION ALL ${deleted})
    GROUP BY locationCode`
  const [rows] = await run([{ sql, values: [billCode, billCode] }])
  return rows.map((row) => ({
    locationCode: String(row.locationCode),
    newQty: Number(row.newQty),
    isSent: !!row.isSent,
    isChanged: !!row.isChanged,
  }))
}

/** Pieces that exist only on this device. */
export const unsentPieces = async (billCode: string) =>
  (await countedPlaces(billCode)).reduce((sum, { newQty }) => sum + newQty, 0)

/** The given zones for which the back end has lines from this device. */
export async function sentZones(billCode: string, zones: string[]): Promise<string[]> {
  await ready()
  const sql = `SELECT DISTINCT locationCode FROM stocktakingSentLine WHERE billCode = ? AND firstQty IS NOT -1 AND locationCode IN (${zones.map(() => '?').join()})`
  return (await run([{ sql, values: [billCode, ...zones] }]))[0].map(({ locationCode }) => String(locationCode))
}

/**
 * The number of lines outside zones that lack submitted pieces, and of the missing pieces. A piece with a new code
 * doesn't make up for a submitted one.
 */
export async function missingSentPieces(billCode: string): Promise<{ lines: number; pieces: number }> {
  await ready()
  const sql = `
    SELECT sent.taken - coalesce(now.firstQty, 0) AS fewer,
      sent.productUniqueCode AS before,
      now.productUniqueCode AS codes
    FROM stocktakingSentLine AS sent
    LEFT JOIN stocktakingDetail AS now
      ON now.billCode = sent.billCode
      AND now.locationCode = sent.locationCode
      AND now.skuId = sent.skuId
      AND coalesce(now.batchNo, '') = sent.batchNo
    WHERE sent.billCode = ? AND sent.locationCode = '' AND sent.taken > 0
      AND (sent.taken > coalesce(now.firstQty, 0) OR sent.productUniqueCode <> coalesce(now.productUniqueCode, ''))`
  const [rows] = await run([{ sql, values: [billCode] }])
  const missingPerLine = rows.map(({ fewer, before, codes }) => {
    const codesHere = new Set(codesIn(codes))
    return Math.max(Number(fewer), codesIn(before).filter((code) => !codesHere.has(code)).length)
  })
  const lowered = missingPerLine.filter((pieces) => pieces > 0)
  return { lines: lowered.length, pieces: lowered.reduce((sum, pieces) => sum + pieces, 0) }
}

/** Rounded, since the database adds 0.7 and 0.1 up to less than the 0.8 of the back end. */
const piecesOf = (rows: Record<string, unknown>[]) =>
  new Map(rows.map((row) => [Number(row.skuId), rounded(row.taken, 6)]))

/**
 * The SKUs outside zones that this device would replace, each with the number of pieces that it knows of. The number is
 * 0 for SKUs that are only listed, or were in a submission that is still open. Deleted lines are replaced by a count of
 * 0.
 */
export async function ownPieces(billCode: string): Promise<Map<number, number>> {
  await ready()
  const place = "billCode = ? AND locationCode = ''"
  const sql = `
    SELECT skuId, total(taken) AS taken FROM (
      SELECT skuId, 0 AS taken FROM stocktakingDetail WHERE ${place}
      UNION ALL SELECT skuId, 0 FROM stocktakingSubmissionLine WHERE ${place}
      UNION ALL SELECT skuId, taken FROM stocktakingSentLine WHERE ${place} AND taken > 0
    ) GROUP BY skuId`
  const [rows] = await run([{ sql, values: [billCode, billCode, billCode] }])
  return piecesOf(rows)
}

/** The pieces that this device has submitted in zones, of the SKUs that it has counted by their codes. */
export async function codedPieces(billCode: string): Promise<Map<number, number>> {
  await ready()
  const sql =
    "SELECT skuId, total(taken) AS taken FROM stocktakingSentLine WHERE billCode = ? AND locationCode <> '' AND taken > 0 " +
    "GROUP BY skuId HAVING max(productUniqueCode) <> ''"
  return piecesOf((await run([{ sql, values: [billCode] }]))[0])
}

/** All pieces together that this device has submitted, outside zones or in them. */
export async function sentPieces(billCode: string, inZones: boolean): Promise<number> {
  await ready()
  const sql = `
    SELECT total(taken) AS pieces FROM stocktakingSentLine
    WHERE billCode = ? AND locationCode ${inZones ? '<>' : '='} '' AND taken > 0`
  return Number((await run([{ sql, values: [billCode] }]))[0][0].pieces)
}
