import { FLOAT_CALC, pick, safeJsonParse } from '@/common'
import {
  deleteInformation,
  ensureTable,
  equality,
  insert,
  insertSql,
  modifyInformation,
  run,
  selectInformation,
  type Row,
  type SetItem,
  type SqlCondition,
} from '@/localdb'

/** A counted line as the scan page holds it. */
export interface ScanLine {
  skuId: number | string
  /** The counted quantity. */
  firstQty: number | string
  batchNo?: string
  barcode?: string
  skuCode?: string
  productName?: string
  productCode?: string
  productId?: number
  brandId?: number
  categoryId?: number
  retailPrice?: number | string
  productUniqueCode?: string[]
  uniqueMgt?: boolean
  specName?: string
  productionDate?: string
  expirationDate?: string
  lotMgt?: boolean
  validityMgt?: boolean
  validDays?: number | string
  /** The quantity in the books, where it is known. */
  invQty?: number | string | null
  firstDiffQty?: number | null
  supplierName?: string
  basProductPropertyRpcDtos?: unknown[] | string
}

export interface LinePlace {
  billCode: string
  /** The zone; lines counted outside zones have none. */
  locationCode?: string
  groupId?: number
  /** How the line was first captured: 1 without, 0 with a network. */
  isOffline?: 0 | 1
}

export interface LineProperties {
  supplierName: string
  /** JSON text. */
  basProductPropertyRpcDtos: string
}

type PropertyProvider = (line: ScanLine) => LineProperties | undefined

/** A list of properties, from a list or its JSON text. */
export function parsePropertyDtos(value: unknown): unknown[] {
  const list = Array.isArray(value) ? value : safeJsonParse<unknown>(value, [])
  return Array.isArray(list) ? list : []
}

export const stringifyPropertyDtos = (value: unknown) => JSON.stringify(parsePropertyDtos(value))

/** The unique codes of a stored line. */
export const codesIn = (text: unknown) =>
  String(text ?? '')
    .split(',')
    .filter((code) => code && code !== 'null')

/** The unique codes of a line from the back end, which lists them as records, or as a text like the one stored here. */
export function submittedCodes({ uniqueList, productUniqueCode }: Record<string, unknown>) {
  const records = Array.isArray(uniqueList) ? (uniqueList as { productUniqueCode?: string }[]) : []
  return codesIn(records.length ? records.map((record) => record.productUniqueCode) : productUniqueCode)
}

const isMissing = (value: unknown) => value === undefined || value === null || value === ''

/** Counted minus booked quantity; undefined without a booked one. */
export const differenceOf = (quantity: number | string, invQty: ScanLine['invQty']) =>
  isMissing(invQty) ? null : FLOAT_CALC.subtract(Number(quantity), Number(invQty))

/** The columns that describe a counted line's goods, wherever it was counted. */
export const goodsColumns = [
  'barcode',
  'skuCode',
  'skuId',
  'productName',
  'productCode',
  'productId',
  'brandId',
  'categoryId',
  'retailPrice',
] as const

export function buildStocktakingInsertItem(line: ScanLine, place: LinePlace, properties?: PropertyProvider) {
  const { firstQty, invQty } = line
  const { billCode, locationCode = '', groupId, isOffline } = place
  return {
    ...pick(line, goodsColumns),
    ...pick(line, ['productUniqueCode', 'uniqueMgt', 'specName', 'productionDate', 'expirationDate']),
    ...pick(line, ['lotMgt', 'validityMgt', 'validDays']),
    firstQty,
    batchNo: line.batchNo ?? '',
    billCode,
    locationCode,
    groupId,
    ...(isOffline !== undefined && { isOffline }),
    firstLockingStatus: 0,
    firstLockingPersonnel: '',
    firstLockingTime: '',
    id: 0,
    invQty: isMissing(invQty) ? null : invQty,
    firstDiffQty: differenceOf(firstQty, invQty),
    ...(properties?.(line) ?? {
      supplierName: line.supplierName ?? '',
      basProductPropertyRpcDtos: stringifyPropertyDtos(line.basProductPropertyRpcDtos),
    }),
  }
}

type LineKey = Pick<ScanLine, 'skuId' | 'batchNo'> & Pick<LinePlace, 'billCode' | 'locationCode'>

/** The fields that identify a line. */
export const buildDetailConditions = ({
  billCode,
  skuId,
  batchNo = '',
  locationCode = '',
}: LineKey): SqlCondition<'stocktakingDetail'>[] => [
  { key: 'billCode', value: billCode },
  { key: 'skuId', value: skuId },
  { key: 'batchNo', value: batchNo },
  { key: 'locationCode', value: locationCode },
]

export const buildQtySetValues = (
  quantity: number | string,
  codes: string[] = [],
  invQty?: ScanLine['invQty'],
): SetItem<'stocktakingDetail'>[] => [
  { key: 'firstQty', value: quantity },
  { key: 'productUniqueCode', value: codes },
  { key: 'firstDiffQty', value: differenceOf(quantity, invQty) },
]

/**
 * Stores a new line of an order; an existing line isn't changed. Nothing in this app calls this function or the next
 * two, because counts are stored by `LineWriter` and `changeOrderLines`.
 */
export const insertDetail = (line: ScanLine, place: LinePlace, properties?: PropertyProvider) =>
  insertSql('stocktakingDetail', buildStocktakingInsertItem(line, place, properties))

export const updateDetailQty = (
  line: ScanLine,
  quantity: number | string,
  place: LinePlace,
  extra: SetItem<'stocktakingDetail'>[] = [],
) =>
  modifyInformation(
    'stocktakingDetail',
    [...buildQtySetValues(quantity, line.productUniqueCode, line.invQty), ...extra],
    buildDetailConditions({ ...place, skuId: line.skuId, batchNo: line.batchNo }),
  )

export const deleteDetail = (line: ScanLine, place: LinePlace) =>
  deleteInformation('stocktakingDetail', buildDetailConditions({ ...place, skuId: line.skuId, batchNo: line.batchNo }))

/** Marks the order's local lines as submitted or not. Every change of a line clears the mark. */
export async function setSubmitFlag(billCode: string, submitted: boolean) {
  if (!submitted) return deleteInformation('stocktakingSubmitRecord', { billCode })
  await ensureTable('stocktakingSubmitRecord')
  await run([
    insert('stocktakingSubmitRecord', { billCode }, { unless: equality('stocktakingSubmitRecord', { billCode }) }),
  ])
}

export const newZone = (billCode: string, locationCode: string) => ({
  billCode,
  locationCode,
  selected: 1,
  frozen: 0,
  summarized: 0,
})

/** Creates the zone's record in its order, if it is missing. */
export const ensureZoneRecord = (billCode: string, locationCode: string) =>
  insertSql('stocktakingZoneRecord', newZone(billCode, locationCode))

/** The line in another zone that already contains this unique code. */
export async function findUniqueInOtherZones(
  billCode: string,
  code: string,
): Promise<Row<'stocktakingDetail'> | undefined> {
  const lines = await selectInformation('stocktakingDetail', [
    { key: 'billCode', value: billCode },
    { key: 'locationCode', value: '', operator: 'is not' },
    // Also finds a few other lines, so the results are checked exactly.
    { key: 'productUniqueCode', value: `%${code}%`, operator: 'like' },
  ])
  return lines.find((line) => codesIn(line.productUniqueCode).includes(code))
}
