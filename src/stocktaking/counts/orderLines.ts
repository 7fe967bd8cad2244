import {
  columnsOf,
  DbError,
  ensureTable,
  equality,
  insert,
  modifyInformation,
  noteScans,
  remove,
  run,
  store,
  update,
  type CountedScan,
  type Row,
  type Sets,
  type Statement,
  type Values,
} from '@/localdb'

/*
 * The counted lines of a stocktaking order. There may be tens of thousands, so they are searched and summed up in the
 * database, and code that needs all of them reads them page by page.
 */

type LineKey = Values<'stocktakingDetail'>
type Line = Row<'stocktakingDetail'>

/** `where` applies within the order. An added line is dropped when there already is one. */
export type LineChange = { add: object } | { set: Sets<'stocktakingDetail'>; where: LineKey } | { remove: LineKey }

function statementOf(billCode: string, change: LineChange): Statement {
  if ('add' in change) return insert('stocktakingDetail', columnsOf('stocktakingDetail', { ...change.add, billCode }))
  if ('remove' in change) return remove('stocktakingDetail', { ...change.remove, billCode })
  return update('stocktakingDetail', change.set, { ...change.where, billCode })
}

/**
 * Changes lines of an order, all or none, and notes the scans that caused the changes. After that the order no longer
 * counts as submitted.
 */
export async function changeOrderLines(
  billCode: string,
  changes: readonly LineChange[],
  scans: readonly CountedScan[] = [],
) {
  if (!changes.length) return
  for (const table of ['stocktakingDetail', 'stocktakingSubmitRecord', 'countedScan'] as const) await ensureTable(table)
  await store([
    ...changes.map((change) => statementOf(billCode, change)),
    remove('stocktakingSubmitRecord', { billCode }),
    ...noteScans(scans),
  ])
}

/** Sets a price that was loaded after the goods were counted. The line still counts as submitted. */
export const setPrice = (billCode: string, locationCode: string, skuId: number, retailPrice?: number | string) =>
  modifyInformation('stocktakingDetail', { retailPrice }, { billCode, skuId, locationCode })

/** Whether this device has any lines of an order; false without a database. */
export async function hasLines(billCode: string): Promise<boolean> {
  try {
    await ensureTable('stocktakingDetail')
    return (
      (await run([{ sql: 'SELECT 1 FROM stocktakingDetail WHERE billCode = ? LIMIT 1', values: [billCode] }]))[0]
        .length > 0
    )
  } catch (error) {
    if (error instanceof DbError && error.code === 'unsupported') return false
    throw error
  }
}

/** The lines of these SKUs in one zone. */
export async function linesOfSkus(billCode: string, locationCode: string, skuIds: readonly number[]): Promise<Line[]> {
  await ensureTable('stocktakingDetail')
  const { sql, values } = equality('stocktakingDetail', { billCode, locationCode, skuId: skuIds })
  return (await run([{ sql: `SELECT * FROM stocktakingDetail${sql}`, values }]))[0] as unknown as Line[]
}

/** A line of the order with this barcode, in any zone. Its goods are then part of the count. */
export async function lineOfBarcode(billCode: string, barcode: string): Promise<Line | undefined> {
  await ensureTable('stocktakingDetail')
  const sql = 'SELECT * FROM stocktakingDetail WHERE barcode = ? COLLATE NOCASE AND billCode = ? LIMIT 1'
  return (await run([{ sql, values: [barcode, billCode] }]))[0][0] as unknown as Line | undefined
}

/** The count of one zone of an order. */
export interface ZoneTotal {
  locationCode: string
  lines: number
  skus: number
  qty: number
}

/** Each zone that has lines. Lines outside zones are left out. */
export async function zoneTotals(billCode: string): Promise<ZoneTotal[]> {
  await ensureTable('stocktakingDetail')
  const sql =
    'SELECT locationCode, count(*) AS lines, count(DISTINCT skuId) AS skus, total(firstQty) AS qty FROM stocktakingDetail ' +
    "WHERE billCode = ? AND locationCode <> '' GROUP BY locationCode"
  return (await run([{ sql, values: [billCode] }]))[0] as unknown as ZoneTotal[]
}

/** The count of one SKU in all zones. */
export interface ZoneSum {
  skuId: number
  productName: string
  specName: string | null
  barcode: string
  qty: number
  /** Each zone with its pieces: "A1 3 · B2 5". */
  zones: string
}

/** The SKUs of all zones together, most pieces first. */
export async function skusInZones(billCode: string, skip: number, take: number): Promise<ZoneSum[]> {
  await ensureTable('stocktakingDetail')
  const sql =
    "SELECT skuId, max(productName) AS productName, max(specName) AS specName, max(barcode) AS barcode, sum(pieces) AS qty, group_concat(locationCode || ' ' || pieces, ' · ') AS zones " +
    'FROM (SELECT skuId, productName, specName, barcode, locationCode, CAST(total(firstQty) AS INTEGER) AS pieces FROM stocktakingDetail ' +
    "WHERE billCode = ? AND locationCode <> '' GROUP BY skuId, locationCode ORDER BY locationCode) GROUP BY skuId ORDER BY qty DESC, skuId LIMIT ? OFFSET ?"
  return (await run([{ sql, values: [billCode, String(take), String(skip)] }]))[0] as unknown as ZoneSum[]
}

/** The lines of a zone ('' for those outside) that were first counted after the line `DID`. */
export async function linesAfter(billCode: string, locationCode: string, DID: number, size: number): Promise<Line[]> {
  await ensureTable('stocktakingDetail')
  const sql = 'SELECT * FROM stocktakingDetail WHERE billCode = ? AND locationCode = ? AND DID > ? ORDER BY DID LIMIT ?'
  return (await run([{ sql, values: [billCode, locationCode, String(DID), String(size)] }]))[0] as unknown as Line[]
}

/** All lines of a zone, page by page. */
export async function* pagesOfLines(billCode: string, locationCode: string, size = 500): AsyncGenerator<Line[]> {
  for (let lastId = 0; ;) {
    const rows = await linesAfter(billCode, locationCode, lastId, size)
    if (rows.length) yield rows
    if (rows.length < size) return
    lastId = rows[rows.length - 1].DID
  }
}
