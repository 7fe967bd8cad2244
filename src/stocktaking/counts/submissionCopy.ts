import {
  ensureTable,
  equality,
  insert,
  quoted,
  remove,
  run,
  schemaOf,
  store,
  update,
  type Row,
  type Sets,
  type Statement,
} from '@/localdb'
import { joinSentSql, rememberSent, settleDeleted } from './sentLines'

/*
 * A submission sends the lines of an order in pages. They are copied first, so that an interrupted one can continue with exactly
 * the same pages, whatever is counted meanwhile.
 */

/** Lines in a page. */
const submissionPage = 500

export interface KeptSubmission {
  /** 0 when there were no lines. */
  pages: number
  /** The number of pages that the back end has accepted. */
  taken: number
  /** 1 while it isn't finished and its lines are stored. */
  isOpen: 0 | 1
  /** The fields that every page contains, as the sender wrote them. */
  request: string
}

/** A line being sent, with what the back end has accepted of it before. */
export type SentLine = Row<'stocktakingDetail'> & { taken: number; takenCodes: string }

const columns = Object.keys(schemaOf('stocktakingSubmissionLine').cols).map(quoted).join()
const tables = [
  'stocktakingDetail',
  'stocktakingSubmission',
  'stocktakingSubmissionLine',
  'stocktakingSubmitRecord',
  'stocktakingSentLine',
] as const
export const ready = () => Promise.all(tables.map(ensureTable))

const inZones = (zones: string[]) => `billCode = ? AND locationCode IN (${zones.map(() => '?').join()})`

/** How many pieces of a line have unique codes. */
const codesOfLine =
  "CASE WHEN coalesce(productUniqueCode, '') IN ('', 'null') THEN 0 ELSE length(productUniqueCode) - length(replace(productUniqueCode, ',', '')) + 1 END"

/**
 * The first line that can't be sent, because its quantity isn't a number or because it lacks the batch that it needs.
 * In zones, lines with a count of 0 need no batch, nor do pieces with unique codes, since their batch can't be chosen
 * there.
 */
export async function findUnsendable(
  billCode: string,
  zones: string[],
  hasBatches = true,
): Promise<Row<'stocktakingDetail'> | undefined> {
  await ready()
  const lacksBatch = hasBatches
    ? `(lotMgt = 'true' AND coalesce(batchNo, '') IN ('', 'null') AND (locationCode = '' OR firstQty > ${codesOfLine}))`
    : '0'
  const sql =
    `SELECT * FROM stocktakingDetail WHERE ${inZones(zones)} AND ` +
    `(typeof(firstQty) NOT IN ('integer', 'real') OR ${lacksBatch}) ORDER BY typeof(firstQty) IN ('integer', 'real'), DID LIMIT 1`
  return (await run([{ sql, values: [billCode, ...zones] }]))[0][0] as unknown as Row<'stocktakingDetail'> | undefined
}

export async function lastSubmission(billCode: string): Promise<KeptSubmission | undefined> {
  await ready()
  const sql =
    'SELECT pages, taken, request, EXISTS (SELECT 1 FROM stocktakingSubmissionLine WHERE billCode = ?) AS isOpen ' +
    'FROM stocktakingSubmission WHERE billCode = ?'
  return (await run([{ sql, values: [billCode, billCode] }]))[0][0] as unknown as KeptSubmission | undefined
}

/** Lines that were deleted while their submission was open. Their pages may have arrived although no answer came. */
const deletedMeanwhile: Statement['sql'][] = [
  "DELETE FROM stocktakingSubmissionLine WHERE billCode = ? AND (locationCode <> '' OR EXISTS (SELECT 1 FROM stocktakingDetail AS now " +
    "WHERE now.billCode = stocktakingSubmissionLine.billCode AND now.locationCode = '' AND now.skuId = stocktakingSubmissionLine.skuId " +
    "AND coalesce(now.batchNo, '') = coalesce(stocktakingSubmissionLine.batchNo, '')))",
  "UPDATE stocktakingSubmissionLine SET firstQty = 0, productUniqueCode = '' WHERE billCode = ?",
]

/** Deleted lines that were submitted earlier. The back end must learn that nothing is left of them. */
const deletedSince: Statement['sql'] =
  'INSERT INTO stocktakingSubmissionLine (billCode, locationCode, skuId, batchNo, skuCode, barcode, firstQty, productUniqueCode) ' +
  "SELECT billCode, locationCode, skuId, batchNo, skuCode, barcode, 0, '' FROM stocktakingSentLine AS sent WHERE billCode = ? AND locationCode = '' AND taken > 0 " +
  "AND NOT EXISTS (SELECT 1 FROM stocktakingSubmissionLine AS now WHERE now.billCode = sent.billCode AND now.locationCode = '' AND now.skuId = sent.skuId " +
  "AND coalesce(now.batchNo, '') = sent.batchNo)"

/**
 * Copies the lines of these zones ('' for those outside) as they are now. From now on the order isn't submitted.
 * `replaces`: the submission replaces earlier ones, so that deleted lines are included with a count of 0.
 */
export async function keepSubmission(
  billCode: string,
  zones: string[],
  request: string,
  replaces: boolean,
): Promise<KeptSubmission> {
  await ready()
  const pages = `SELECT (count(*) + ${submissionPage - 1}) / ${submissionPage} FROM stocktakingSubmissionLine WHERE billCode = ?`
  const areReplaced = replaces && zones.includes('')
  await store([
    ...(areReplaced
      ? deletedMeanwhile.map((sql) => ({ sql, values: [billCode] }))
      : [remove('stocktakingSubmissionLine', { billCode })]),
    {
      sql: `INSERT INTO stocktakingSubmissionLine (${columns}) SELECT ${columns} FROM stocktakingDetail WHERE ${inZones(zones)} ORDER BY DID`,
      values: [billCode, ...zones],
    },
    ...(areReplaced ? [{ sql: deletedSince, values: [billCode] }] : []),
    {
      sql: `INSERT OR REPLACE INTO stocktakingSubmission (billCode, pages, taken, request) VALUES (?, (${pages}), 0, ?)`,
      values: [billCode, billCode, request],
    },
    remove('stocktakingSubmitRecord', { billCode }),
  ])
  return (await lastSubmission(billCode))!
}

/** The lines of one page, from 1. */
export async function linesOfSubmission(billCode: string, page: number): Promise<SentLine[]> {
  const lines = `SELECT rowid AS at, * FROM stocktakingSubmissionLine WHERE billCode = ? ORDER BY rowid LIMIT ${submissionPage} OFFSET ?`
  const sql = `SELECT line.*, coalesce(before.taken, 0) AS taken, coalesce(before.productUniqueCode, '') AS takenCodes FROM (${lines}) AS line ${joinSentSql} ORDER BY at`
  return (await run([{ sql, values: [billCode, String((page - 1) * submissionPage)] }]))[0] as unknown as SentLine[]
}

/** The number of pieces in an interrupted submission that the back end hasn't accepted yet. */
export async function waitingPieces(billCode: string): Promise<number> {
  await ready()
  const sql = `SELECT total(max(line.firstQty - coalesce(before.taken, 0), 0)) AS pieces FROM stocktakingSubmissionLine AS line ${joinSentSql} WHERE line.billCode = ?`
  return Number((await run([{ sql, values: [billCode] }]))[0][0].pieces)
}

/**
 * Treats the rest of an interrupted submission as submitted, so that it is put aside together with the count that it
 * belongs to.
 */
export async function settleOpen(billCode: string) {
  await ready()
  await store([rememberSent(billCode, -1, 1, true), remove('stocktakingSubmissionLine', { billCode })])
}

/** The back end has accepted this page. `isAdded`: its pieces were added to those it had. */
export async function markTaken(billCode: string, page: number, isAdded: boolean) {
  await store([
    rememberSent(billCode, submissionPage, page, isAdded),
    { sql: 'UPDATE stocktakingSubmission SET taken = ? WHERE billCode = ?', values: [String(page), billCode] },
  ])
}

/** Whether the lines of these zones are still the same as those that were copied. */
export async function isAsKept(billCode: string, zones: string[]): Promise<boolean> {
  const counted = "locationCode, skuId, coalesce(batchNo, ''), firstQty, coalesce(productUniqueCode, '')"
  const now = `SELECT ${counted} FROM stocktakingDetail WHERE ${inZones(zones)} AND firstQty <> 0`
  const then = `SELECT ${counted} FROM stocktakingSubmissionLine WHERE billCode = ? AND firstQty <> 0`
  const sql = `SELECT EXISTS (${now} EXCEPT ${then}) OR EXISTS (${then} EXCEPT ${now}) AS isChanged`
  const [[{ isChanged }]] = await run([{ sql, values: [billCode, ...zones, billCode, billCode, billCode, ...zones] }])
  return !isChanged
}

/**
 * All pages are accepted, so the order is marked as submitted, and with `lock` its zones are frozen. If something was
 * counted after the lines were copied, the order isn't marked, and this returns false.
 */
export async function completeSubmission(
  billCode: string,
  zones: string[],
  isReplaced: boolean,
  lock?: Sets<'stocktakingDetail'>,
): Promise<boolean> {
  await Promise.all([ready(), ensureTable('stocktakingZoneRecord')])
  const isSame = await isAsKept(billCode, zones)
  const place = { billCode, locationCode: zones }
  const frozen = lock
    ? [update('stocktakingDetail', lock, place), update('stocktakingZoneRecord', { frozen: 1 }, place)]
    : []
  const flag = insert(
    'stocktakingSubmitRecord',
    { billCode },
    { unless: equality('stocktakingSubmitRecord', { billCode }) },
  )
  await store([
    ...(isSame ? [...frozen, flag] : []),
    settleDeleted(billCode, zones, isReplaced),
    remove('stocktakingSubmissionLine', { billCode }),
  ])
  return isSame
}

const tablesOfOrders = [...tables, 'stocktakingZoneRecord', 'stocktakingRound'] as const

/** Forgets everything that was counted and submitted here for one order, or for every order. */
export async function forgetCounts(billCode?: string) {
  await Promise.all(tablesOfOrders.map(ensureTable))
  await store(tablesOfOrders.map((table) => remove(table, billCode === undefined ? {} : { billCode })))
}

/** Deletes the copied lines. What is known about earlier submissions stays. */
export async function forgetSubmission(billCode: string) {
  await ready()
  await store([remove('stocktakingSubmissionLine', { billCode })])
}
