import {
  completeRow,
  qtyColumnOf,
  DbError,
  ensureTable,
  equality,
  insert,
  insertComplete,
  noteScans,
  quoted,
  remove,
  run,
  scanWork,
  store,
  update,
  type CountedScan,
  type ScanWork,
  type Statement,
} from '@/localdb'

/*
 * The scan jobs on this device: the lines of a source bill, their counts, and the codes of single pieces. Each kind of work has
 * tables of its own, with its own column names for the bill's id and the size; only this file knows them.
 */

/** A line of the source bill, identified by its SKU and batch. */
export interface JobLine {
  skuId: number
  productId: number
  unitId: number
  batchNo: string
  barCode: string
  productCode: string
  productName: string
  colorName: string
  size: string
  productSpec: string
  /** The quantity on the bill. */
  qty: number
  /** The picked quantity, for a colleague's review. */
  pickQty: number
  /** Each piece has a code of its own. */
  uniqueMgt: boolean
  /** Each piece belongs to a batch, whether or not the bill names it. */
  lotMgt: boolean
}

/** The count of a line, or of one of its batches. */
export type CountedRow = Omit<JobLine, 'qty' | 'pickQty' | 'uniqueMgt' | 'lotMgt'> & { count: number }
export type CodeRow = Pick<JobLine, 'skuId' | 'batchNo'> & { code: string }

export interface CountChange {
  line: JobLine
  count: number
  /** The code of the piece that was added or, with `isGone`, removed. */
  code?: string
  isGone?: boolean
  /** The scan that has caused the change. */
  scan?: CountedScan
}

/** "sent": the outcome is unknown. "done": the counts belong to the bill `billCode`. */
export interface JobNote {
  linesOf: string
  submission: '' | 'sent' | 'done'
  billCode: string
}

function tablesOf(work: ScanWork) {
  const { id: billKey, size } = scanWork[work]
  return {
    billKey,
    size,
    counter: qtyColumnOf(work),
    detail: `${work}ScanDetail`,
    cache: `${work}ScanCache`,
    unique: `${work}ScanUnique`,
  } as const
}

async function open(work: ScanWork) {
  const tables = tablesOf(work)
  for (const table of [tables.detail, tables.cache, tables.unique, 'scanJob', 'countedScan'] as const)
    await ensureTable(table)
  return tables
}

function note(work: ScanWork, billId: number, changes: Partial<JobNote>): Statement[] {
  const job = { work, billId: String(billId) }
  return [insert('scanJob', completeRow('scanJob', job)), update('scanJob', changes, job)]
}

/** Stores a note about a job at once. */
export async function noteScanJob(work: ScanWork, billId: number, changes: Partial<JobNote>) {
  await open(work)
  await store(note(work, billId, changes))
}

/** The state of a job, without its lines. */
export async function scanJobOf(work: ScanWork, billId: number) {
  const { billKey, size, counter, cache, unique } = await open(work)
  const values = [String(billId)]
  const [[noteRow], counts, codes] = await run([
    {
      sql: 'SELECT linesOf, submission, billCode FROM scanJob WHERE work = ? AND billId = ?',
      values: [work, ...values],
    },
    {
      sql: `SELECT skuId, productId, unitId, coalesce(batchNo, '') AS batchNo, barCode, productCode, productName, colorName, ${size} AS size, productSpec, ${counter} AS count FROM ${quoted(cache)} WHERE ${billKey} = ?`,
      values,
    },
    {
      sql: `SELECT skuId, coalesce(batchNo, '') AS batchNo, productUniqueCode AS code FROM ${quoted(unique)} WHERE ${billKey} = ? ORDER BY rowid`,
      values,
    },
  ])
  return {
    note: (noteRow as unknown as JobNote | undefined) ?? { linesOf: '', submission: '' as const, billCode: '' },
    counts: counts as unknown as CountedRow[],
    codes: codes as unknown as CodeRow[],
  }
}

/** The number of rows to write or read at once, so that the screen stays responsive. */
const atOnce = 300

/** The last downloaded lines of the bill. */
export async function scanLinesOf(work: ScanWork, billId: number): Promise<JobLine[]> {
  const { billKey, size, detail } = await open(work)
  const goodsText = work === 'purchaseStockIn' ? "''" : 'productSpec'
  const columns = `skuId, productId, unitId, batchNo, barCode, productCode, productName, colorName, ${size} AS size, ${goodsText} AS productSpec, qty, pickQty, uniqueMgt, lotMgt`
  const lines: JobLine[] = []
  for (;;) {
    const sql = `SELECT ${columns} FROM ${quoted(detail)} WHERE ${billKey} = ? ORDER BY rowid LIMIT ${atOnce} OFFSET ${lines.length}`
    const [rows] = await run([{ sql, values: [String(billId)] }])
    lines.push(
      ...(rows as unknown as JobLine[]).map((row) => ({
        ...row,
        uniqueMgt: String(row.uniqueMgt) === 'true',
        lotMgt: String(row.lotMgt) === 'true',
      })),
    )
    if (rows.length < atOnce) return lines
  }
}

/** Replaces the lines. `linesOf` is the version of the bill, stored once all lines are there. */
export async function storeScanLines(work: ScanWork, billId: number, lines: readonly JobLine[], linesOf: string) {
  const { billKey, size, detail } = await open(work)
  await store([remove(detail, { [billKey]: billId }), ...note(work, billId, { linesOf: '' })])
  for (let at = 0; at < lines.length; at += atOnce) {
    const rows = lines
      .slice(at, at + atOnce)
      .map((line) => ({ ...line, [billKey]: billId, [size]: line.size, checkTime: linesOf }))
    await store(insertComplete(detail, rows))
  }
  await store(note(work, billId, { linesOf }))
}

/** Stores counts together with the codes of their pieces and the scans that they come from, all or none. */
export async function storeScanCounts(work: ScanWork, billId: number, changes: readonly CountChange[]) {
  const { billKey, size, counter, cache, unique } = await open(work)
  await store(
    changes.flatMap(({ line, count, code, isGone, scan }) => {
      // A piece without a batch may come with null.
      const key = { [billKey]: billId, skuId: line.skuId, batchNo: line.batchNo || '' }
      const row = () =>
        completeRow(cache, {
          ...line,
          ...key,
          productSpec: line.productSpec || '-',
          [size]: line.size,
          [counter]: count,
        })
      const piece = { ...key, productUniqueCode: code }
      return [
        remove(cache, key),
        ...(count > 0 ? [insert(cache, row())] : []),
        ...(code ? [isGone ? remove(unique, piece) : insert(unique, completeRow(unique, piece))] : []),
        ...noteScans(scan ? [scan] : []),
      ]
    }),
  )
}

/** Resets the counts of a job. */
export async function clearScanCounts(work: ScanWork, billId: number) {
  const { billKey, cache, unique } = await open(work)
  const bill = { [billKey]: billId }
  await store([remove(cache, bill), remove(unique, bill), ...note(work, billId, { submission: '', billCode: '' })])
}

/** Resets every bill of this kind of work, and removes its lines. */
export async function clearScanWork(work: ScanWork) {
  const { detail, cache, unique } = await open(work)
  await store([remove(detail, []), remove(cache, []), remove(unique, []), remove('scanJob', { work })])
}

export interface ScanSum {
  counted: number
  submission: JobNote['submission']
}

/** The progress of each bill of this kind on this device; empty without a database. */
export async function scanSums(work: ScanWork): Promise<Map<number, ScanSum>> {
  try {
    const { billKey, counter, cache } = await open(work)
    const { sql, values } = equality('scanJob', { work })
    const [sums, notes] = await run([
      { sql: `SELECT ${billKey} AS billId, total(${counter}) AS counted FROM ${quoted(cache)} GROUP BY ${billKey}` },
      { sql: `SELECT billId, submission FROM scanJob${sql}`, values },
    ])
    const submissions = new Map(
      notes.map(({ billId, submission }) => [Number(billId), submission as ScanSum['submission']]),
    )
    return new Map(
      sums.map(({ billId, counted }) => [
        Number(billId),
        { counted: Number(counted), submission: submissions.get(Number(billId)) ?? '' },
      ]),
    )
  } catch (error) {
    if (error instanceof DbError && error.code === 'unsupported') return new Map()
    throw error
  }
}
