import { run, store } from './connection'
import { ensureTable } from './migration'
import { schemaOf, type Row } from './schema'
import { equality, insert, quoted, remove, update, type Sets } from './statements'

/*
 * A submission sends the lines of an order in pages. They are copied first, so that one that was cut off goes on later
 * with the very same pages, whatever is counted meanwhile.
 */

/** Lines in a page. */
const submissionPage = 500

export interface KeptSubmission {
  /** 0 when there were no lines. */
  pages: number
  /** As many pages as the back end has answered for. */
  taken: number
  /** 1 while its lines are kept: it has still to be finished. */
  isOpen: 0 | 1
  /** What every page says, as its sender wrote it. */
  request: string
  /** The zones of which this device has ever sent a page, as JSON text. */
  sent: string
}

const columns = Object.keys(schemaOf('stocktakingSubmissionLine').cols).map(quoted).join()
const tables = ['stocktakingDetail', 'stocktakingSubmission', 'stocktakingSubmissionLine', 'stocktakingSubmitRecord'] as const
const ready = () => Promise.all(tables.map(ensureTable))

const inZones = (zones: string[]) => `billCode = ? AND locationCode IN (${zones.map(() => '?').join()})`

/** The first line that can't be sent: its quantity is no number, or, outside zones, it has no batch where it needs one. */
export async function findUnsendable(billCode: string, zones: string[]): Promise<Row<'stocktakingDetail'> | undefined> {
  await ready()
  const sql =
    `SELECT * FROM stocktakingDetail WHERE ${inZones(zones)} AND ` +
    "(typeof(firstQty) NOT IN ('integer', 'real') OR (locationCode = '' AND lotMgt = 'true' AND coalesce(batchNo, '') IN ('', 'null'))) ORDER BY DID LIMIT 1"
  return (await run([{ sql, values: [billCode, ...zones] }]))[0][0] as unknown as Row<'stocktakingDetail'> | undefined
}

export async function lastSubmission(billCode: string): Promise<KeptSubmission | undefined> {
  await ready()
  const sql =
    'SELECT pages, taken, request, sent, EXISTS (SELECT 1 FROM stocktakingSubmissionLine WHERE billCode = ?) AS isOpen ' +
    'FROM stocktakingSubmission WHERE billCode = ?'
  return (await run([{ sql, values: [billCode, billCode] }]))[0][0] as unknown as KeptSubmission | undefined
}

/** Copies the lines of these zones ('' for those outside) as they are now. From here on the order isn't submitted. */
export async function keepSubmission(billCode: string, zones: string[], request: string): Promise<KeptSubmission> {
  await ready()
  const pages = `SELECT (count(*) + ${submissionPage - 1}) / ${submissionPage} FROM stocktakingSubmissionLine WHERE billCode = ?`
  const sent = 'SELECT sent FROM stocktakingSubmission WHERE billCode = ?'
  await store([
    remove('stocktakingSubmissionLine', { billCode }),
    {
      sql: `INSERT INTO stocktakingSubmissionLine (${columns}) SELECT ${columns} FROM stocktakingDetail WHERE ${inZones(zones)} ORDER BY DID`,
      values: [billCode, ...zones],
    },
    {
      sql: `INSERT OR REPLACE INTO stocktakingSubmission (billCode, pages, taken, request, sent) VALUES (?, (${pages}), 0, ?, coalesce((${sent}), '[]'))`,
      values: [billCode, billCode, request, billCode],
    },
    remove('stocktakingSubmitRecord', { billCode }),
  ])
  return (await lastSubmission(billCode))!
}

/** The lines of one page, from 1. */
export async function linesOfSubmission(billCode: string, page: number): Promise<Row<'stocktakingDetail'>[]> {
  const sql = `SELECT * FROM stocktakingSubmissionLine WHERE billCode = ? ORDER BY rowid LIMIT ${submissionPage} OFFSET ?`
  return (await run([{ sql, values: [billCode, String((page - 1) * submissionPage)] }]))[0] as unknown as Row<'stocktakingDetail'>[]
}

export async function markTaken(billCode: string, page: number, sent: string) {
  await run([{ sql: 'UPDATE stocktakingSubmission SET taken = ?, sent = ? WHERE billCode = ?', values: [String(page), sent, billCode] }])
}

/** Whether these zones hold exactly what was copied. */
export async function isAsKept(billCode: string, zones: string[]): Promise<boolean> {
  const counted = 'locationCode, skuId, batchNo, firstQty, productUniqueCode'
  const now = `SELECT ${counted} FROM stocktakingDetail WHERE ${inZones(zones)}`
  const then = `SELECT ${counted} FROM stocktakingSubmissionLine WHERE billCode = ?`
  const sql = `SELECT EXISTS (${now} EXCEPT ${then}) OR EXISTS (${then} EXCEPT ${now}) AS isChanged`
  const [[{ isChanged }]] = await run([{ sql, values: [billCode, ...zones, billCode, billCode, billCode, ...zones] }])
  return !isChanged
}

/**
 * All pages are taken: the order counts as submitted, and with `lock` its zones are frozen. Answers whether that is so:
 * not when something was counted since the lines were copied.
 */
export async function completeSubmission(billCode: string, zones: string[], lock?: Sets<'stocktakingDetail'>): Promise<boolean> {
  await Promise.all([ready(), ensureTable('stocktakingZoneRecord')])
  const isSame = await isAsKept(billCode, zones)
  const place = { billCode, locationCode: zones }
  const frozen = lock ? [update('stocktakingDetail', lock, place), update('stocktakingZoneRecord', { frozen: 1 }, place)] : []
  const flag = insert('stocktakingSubmitRecord', { billCode }, { unless: equality('stocktakingSubmitRecord', { billCode }) })
  await store([...(isSame ? [...frozen, flag] : []), remove('stocktakingSubmissionLine', { billCode })])
  return isSame
}

/** Drops the copied lines. `entirely`: also the memory that anything was ever sent. */
export async function forgetSubmission(billCode: string, { entirely = false } = {}) {
  await ready()
  await store([
    remove('stocktakingSubmissionLine', { billCode }),
    ...(entirely ? [remove('stocktakingSubmission', { billCode })] : []),
  ])
}

