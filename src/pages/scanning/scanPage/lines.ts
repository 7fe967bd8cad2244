import type { SkuFields } from '@/bills/lines'
import type { ScanRow } from '@/bills/questions'
import { FLOAT_CALC, safeJsonParse } from '@/common'
import type { CountedScan } from '@/localdb'
import { Refusal } from './refusal'

interface Goods extends SkuFields {
  specName?: string
  brandId?: number
  categoryId?: number
  supplierName?: string
  basProductPropertyRpcDtos?: unknown
  [field: string]: unknown
}

/** The goods that a code stands for. */
export interface Sku extends Goods {
  /** Set when the code was that of one piece. */
  productUniqueCode?: string
  ouIds?: number[] | null
  isCombine?: boolean
  serviceProductEnabled?: boolean
}

/** Lines are never changed, only replaced, so rendering, saving and undoing find changes by comparing the objects. */
export interface Line extends Goods {
  /** The same for as long as the line is on the page. */
  key: number
  /** Empty when a stored line has none. */
  qty: number | ''
  /** In the order in which they were scanned. */
  productUniqueCode: string[]
  batchNo: string
  /** The pieces of this line that the bill has saved. */
  dtlQty?: number
}

/** One scan: a piece more or less of a SKU. */
export interface Unit {
  code: string
  sku: Sku
  /** The code is that of this piece alone. */
  isUnique: boolean
  /** The piece is removed. */
  isReverse?: boolean
  scan?: CountedScan
}

interface Change {
  lines: Line[]
  /** The changed line. If it was removed from `lines`, its quantity is 0. */
  line: Line
}

let lastKey = 0

/** The known fields of a stored row. The local tables write "null" for unknown ones. */
export const knownFields = <T extends object>(row: T) =>
  Object.fromEntries(Object.entries(row).filter(([, value]) => value !== null && value !== 'null')) as Partial<T>

/** A flag, or its text in the local tables. */
export const isOn = (value: unknown) => safeJsonParse<unknown>(value, false) === true
const codesOf = (value: unknown) =>
  Array.isArray(value)
    ? value.map(String)
    : String(value ?? '')
        .split(',')
        .filter(Boolean)

function quantityOf(value: unknown) {
  const number = safeJsonParse(value, NaN)
  return typeof number === 'number' && !Number.isNaN(number) ? number : ''
}

/** A line from a row of the bill or of the local table, where flags and lists are texts. */
export function lineOf(row: object, qtyKey: string): Line {
  const { [qtyKey]: qty, ...fields } = knownFields(row) as Record<string, unknown>
  return {
    ...(fields as unknown as Goods),
    key: ++lastKey,
    skuId: Number(fields.skuId),
    qty: quantityOf(qty),
    productUniqueCode: codesOf(fields.productUniqueCode),
    batchNo: String(fields.batchNo ?? ''),
    uniqueMgt: isOn(fields.uniqueMgt),
    lotMgt: isOn(fields.lotMgt),
    validityMgt: isOn(fields.validityMgt),
  }
}

/** The line as a bill takes it, with its quantity under the bill's own name. */
export const rowOf = ({ key: _key, qty, ...row }: Line, qtyKey: string) =>
  ({ ...row, [qtyKey]: qty }) as unknown as ScanRow

export const sameText = (one = '', other = '') => one.toLowerCase() === other.toLowerCase()
const holds = (line: Line, code: string) => line.productUniqueCode.some((known) => sameText(known, code))

export function totalOf(lines: Line[], skuId?: number) {
  const sum = lines.reduce(
    (total, line) => (skuId === undefined || line.skuId === skuId ? total + Number(line.qty) : total),
    0,
  )
  return Math.round(sum * 1e6) / 1e6
}

export const tooMany = () => new Refusal('textTips2', '当前条码已超可录数量，录入失败。')

interface Rules {
  /** false: every piece gets a line of its own. */
  accumulation?: boolean
  locationCode?: string
  /** The number of pieces of the SKU that the source bill still allows. */
  limit?: number
}

/** The details that the back end has just sent are newer than those of the line. */
const toldOf = ({ supplierName, basProductPropertyRpcDtos }: Sku) =>
  supplierName === undefined ? {} : { supplierName, basProductPropertyRpcDtos }

export function addUnit(
  lines: Line[],
  { code, sku, isUnique }: Unit,
  { accumulation = true, locationCode = '', limit = Infinity }: Rules = {},
): Change {
  const ofSku = lines.filter((line) => line.skuId === sku.skuId)
  if (isUnique && ofSku.some((line) => holds(line, code)))
    throw Object.assign(new Refusal('OfflineScanLang8', '唯一码已录入，不能重复录入'), { isCounted: true })
  if (FLOAT_CALC.add(totalOf(ofSku), 1) > limit) throw tooMany()
  const codes = isUnique ? [code] : []
  const batchNo = sku.batchNo ?? ''
  const existingLine = accumulation ? ofSku.find((line) => line.batchNo === batchNo) : undefined
  const line: Line = existingLine
    ? {
        ...existingLine,
        ...toldOf(sku),
        qty: FLOAT_CALC.add(existingLine.qty, 1),
        productUniqueCode: [...existingLine.productUniqueCode, ...codes],
      }
    : { ...sku, key: ++lastKey, qty: 1, productUniqueCode: codes, batchNo, locationCode }
  return { line, lines: [line, ...lines.filter((other) => other !== existingLine)] }
}

/** Whether the order itself lists these goods. Such lines stay on it even if none are found. */
export const isListed = ({ DID, id }: Line) => !!DID && Number(id) > 0

/** Takes a piece back. Its line keeps its place, and goes with the last piece. */
export function removeUnit(lines: Line[], { code, sku, isUnique }: Unit): Change {
  // The batch of a piece that is known by its code may have been chosen by hand.
  const countedLines = lines.filter(
    (line) => line.skuId === sku.skuId && (isUnique || line.batchNo === (sku.batchNo ?? '')) && Number(line.qty) > 0,
  )
  if (!countedLines.length) throw new Refusal('OfflineScanLang5', '条码或唯一码: {0} 未录入，无法反扫描', code)
  const lineOfPiece = countedLines.find((line) =>
    isUnique ? holds(line, code) : Number(line.qty) - 1 >= line.productUniqueCode.length,
  )
  if (!lineOfPiece && isUnique) throw new Refusal('OfflineScanLang7', '唯一码: {0} 未录入，无法反扫描', code)
  if (!lineOfPiece) throw new Refusal('OnlyByUnique', '唯一码数据只能通过反扫描唯一码删除')
  const productUniqueCode = isUnique
    ? lineOfPiece.productUniqueCode.filter((other) => !sameText(other, code))
    : lineOfPiece.productUniqueCode
  const line = { ...lineOfPiece, qty: FLOAT_CALC.subtract(lineOfPiece.qty, 1), productUniqueCode }
  return {
    line,
    lines:
      line.qty > 0 || isListed(line)
        ? lines.map((other) => (other === lineOfPiece ? line : other))
        : lines.filter((other) => other !== lineOfPiece),
  }
}

/** Changes fields of one line. */
export const withLine = (lines: Line[], key: number, change: (line: Line) => Partial<Line>) =>
  lines.map((line) => (line.key === key ? { ...line, ...change(line) } : line))

/** The pieces that were added since these lines were handed over. */
export function scannedSince(takenLines: Line[], linesNow: Line[]): Line[] {
  const takenByKey = new Map(takenLines.map((line) => [line.key, line]))
  return linesNow.flatMap((line) => {
    const takenLine = takenByKey.get(line.key)
    if (!takenLine) return [line]
    const qty = FLOAT_CALC.subtract(line.qty, takenLine.qty)
    return qty > 0
      ? [{ ...line, qty, productUniqueCode: line.productUniqueCode.filter((code) => !holds(takenLine, code)) }]
      : []
  })
}

/** The lines left after the bill has saved rows from before a reload, which gave the lines new keys. */
export function besides(rows: object[], linesNow: Line[], qtyKey: string): Line[] {
  // Some bills have a line for each piece: then each row takes another line, if possible the one with its unique code, and
  // otherwise the oldest, because lines that were scanned since stand above it.
  let freeLines = [...linesNow].reverse()
  const keyOf = ({ skuId, batchNo, productUniqueCode }: Line) => {
    const lines = freeLines.filter((line) => line.skuId === skuId && line.batchNo === batchNo)
    const ownLine = lines.find((line) => String(line.productUniqueCode) === String(productUniqueCode)) ?? lines.at(0)
    freeLines = freeLines.filter((line) => line !== ownLine)
    return ownLine?.key ?? 0
  }
  return scannedSince(
    rows
      .map((row) => lineOf(row, qtyKey))
      .reverse()
      .map((line) => ({ ...line, key: keyOf(line) })),
    linesNow,
  )
}

/** All lines of an order, with those of one zone replaced by the current ones in the same place. */
export function withZone<T extends { locationCode?: unknown }>(allLines: T[], zone: string, lines: T[]): T[] {
  const firstIndex = allLines.findIndex((line) => line.locationCode === zone)
  const linesBefore = firstIndex < 0 ? allLines : allLines.slice(0, firstIndex)
  return [...linesBefore, ...lines, ...allLines.slice(linesBefore.length).filter((line) => line.locationCode !== zone)]
}
