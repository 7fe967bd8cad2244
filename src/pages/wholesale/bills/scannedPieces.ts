import { isOfSameSource, savedCodes, type CodesKey, type QtyKey } from '@/bills/lines'
import type { ScanRow } from '@/bills/questions'
import { FLOAT_CALC } from '@/common'
import type { SaleLine } from './saleLine'

interface Counting {
  qtyKey: QtyKey
  /** Where lines keep their saved unique codes. */
  codes?: CodesKey
  /** The bill was made of another and has its pieces already: a code first goes to one of them that has none. */
  hasPieces: boolean
}

type SetQty = (line: SaleLine, qty: number) => SaleLine

export interface Scanned {
  qty: number
  uniqueCodes: string[]
}

/** How many pieces of a line are still without their code. */
const uncoded = (line: SaleLine, { qtyKey, codes, hasPieces }: Counting) =>
  hasPieces && line.uniqueMgt
    ? Math.max(Number(line[qtyKey] || 0) - savedCodes(line, codes).length - (line.uniqueCodes?.length ?? 0), 0)
    : 0

/** How many more pieces of a line the source allows. */
const remainingQty = (line: SaleLine, { qtyKey, hasPieces }: Counting) =>
  hasPieces && line.canDeliveryQty != null
    ? Math.max(FLOAT_CALC.subtract(Number(line.canDeliveryQty), Number(line[qtyKey] || 0)), 0)
    : Infinity

/** How many pieces of a line are still without their batch. */
const unbatched = (line: SaleLine, { qtyKey, hasPieces }: Counting) =>
  hasPieces && line.lotMgt && !line.batchNo ? Number(line[qtyKey] || 0) : 0

/** How many pieces of a SKU can still be scanned into these lines; `isBatch`: by labels that name their batch. */
export const scannableQty = (lines: SaleLine[], counting: Counting, isBatch = false) => {
  const room = lines.reduce(
    (sum, line) =>
      // A piece that lacks both its code and its batch is scanned once.
      sum + Math.max(uncoded(line, counting), isBatch ? unbatched(line, counting) : 0) + remainingQty(line, counting),
    0,
  )
  // `FLOAT_CALC` can't add `Infinity`, the room of a line without a limit.
  return Number(room.toFixed(6))
}

/** The lines that scanned pieces of their SKU change, with the new quantity and the new codes of each. */
export function spread(
  { qty, uniqueCodes }: Scanned,
  lines: SaleLine[],
  counting: Counting,
): (Scanned & { line: SaleLine })[] {
  const codes = [...uniqueCodes]
  let pieces = qty
  const updates = lines.map((line) => {
    const own = codes.splice(0, uncoded(line, counting))
    pieces = FLOAT_CALC.subtract(pieces, own.length)
    return { line, qty: Number(line[counting.qtyKey] || 0), uniqueCodes: own }
  })
  for (const [index, update] of updates.entries()) {
    // The last line takes the rest. If that is more than the source has, the back end refuses it.
    const addedQty = index === updates.length - 1 ? pieces : Math.min(pieces, remainingQty(update.line, counting))
    update.qty = FLOAT_CALC.add(update.qty, addedQty)
    update.uniqueCodes.push(...codes.splice(0, addedQty))
    pieces = FLOAT_CALC.subtract(pieces, addedQty)
  }
  return updates.filter(
    ({ line, qty: now, uniqueCodes: own }) => own.length || now !== Number(line[counting.qtyKey] || 0),
  )
}

/** A batch is a line of its own. */
const linesFor = (row: { skuId: number; batchNo?: string }, lines: SaleLine[]) =>
  lines.filter((line) => line.skuId === row.skuId && (!row.batchNo || !line.batchNo || line.batchNo === row.batchNo))

/** Assigns the pieces that a line already has to the batches on scanned labels. Returns the rows that are left over. */
export function nameBatches(rows: ScanRow[], billLines: SaleLine[], counting: Counting, setQty: SetQty) {
  const changes = { add: [] as SaleLine[], upd: [] as SaleLine[], del: [] as SaleLine[] }
  const openRows = rows.map((row) => ({
    ...row,
    qty: Number(row.qty),
    productUniqueCode: [...(row.productUniqueCode ?? [])],
  }))
  for (const line of billLines) {
    const pieces = unbatched(line, counting)
    const more = line.canDeliveryQty == null ? 0 : remainingQty(line, counting)
    let room = pieces && FLOAT_CALC.add(pieces, more)
    const rowsByBatch = new Map<string, (typeof openRows)[0]>()
    let unassignedQty = pieces
    for (const row of openRows) {
      const qty = row.skuId === line.skuId && row.batchNo ? Math.min(row.qty, room) : 0
      if (!qty) continue
      row.qty = FLOAT_CALC.subtract(row.qty, qty)
      room = FLOAT_CALC.subtract(room, qty)
      unassignedQty = FLOAT_CALC.subtract(unassignedQty, qty)
      const sameBatch = rowsByBatch.get(row.batchNo!)
      const productUniqueCode = [...(sameBatch?.productUniqueCode ?? []), ...row.productUniqueCode.splice(0, qty)]
      rowsByBatch.set(row.batchNo!, { ...row, qty: FLOAT_CALC.add(sameBatch?.qty ?? 0, qty), productUniqueCode })
    }
    if (!rowsByBatch.size) continue
    let isFree = unassignedQty <= 0
    for (const row of rowsByBatch.values()) {
      const { batchNo, productionDate, expirationDate, qty, productUniqueCode: uniqueCodes } = row
      const batchLine = billLines.filter(isOfSameSource(line)).find((other) => other.batchNo === batchNo)
      const batch = { batchNo, productionDate, validDay: expirationDate, uniqueCodes }
      if (batchLine)
        changes.upd.push(
          setQty({ ...batchLine, uniqueCodes }, FLOAT_CALC.add(Number(batchLine[counting.qtyKey] || 0), qty)),
        )
      else if (isFree) changes.upd.push(setQty({ ...line, ...batch }, qty))
      else changes.add.push(setQty({ ...line, ...batch, id: 0 }, qty))
      isFree &&= !!batchLine
    }
    if (unassignedQty > 0) changes.upd.push(setQty(line, unassignedQty))
    else if (isFree) changes.del.push(line)
  }
  return { ...changes, rows: openRows.filter(({ qty }) => qty > 0) }
}

/**
 * Adds scanned pieces to the lines that a bill has of their goods. `batches` are new lines for goods of its source:
 * they belong to the same order, at its price. `fresh` are goods that the bill doesn't have yet.
 */
export function addScannedPieces(rows: ScanRow[], billLines: SaleLine[], counting: Counting, setQty: SetQty) {
  const currentLines = [...billLines]
  const batches: SaleLine[] = []
  const upd: SaleLine[] = []
  const fresh: (ScanRow & { uniqueCodes: string[] })[] = []
  for (const row of rows) {
    const uniqueCodes = row.productUniqueCode ?? []
    const lines = linesFor(row, currentLines)
    if (!lines.length) {
      const ofSource = currentLines.filter((line) => counting.hasPieces && line.skuId === row.skuId)
      const lineToCopy = ofSource.find((line) => remainingQty(line, counting)) ?? ofSource[0]
      const { batchNo, productionDate, expirationDate: validDay } = row
      const batch = { id: 0, batchNo, productionDate, validDay, uniqueCodes }
      if (lineToCopy) batches.push(setQty({ ...lineToCopy, ...batch }, Number(row.qty)))
      else fresh.push({ ...row, uniqueCodes })
      continue
    }
    const taking = counting.hasPieces ? lines : [lines[0]]
    for (const { line, ...scanned } of spread({ qty: Number(row.qty), uniqueCodes }, taking, counting)) {
      const changedLine = {
        ...setQty(line, scanned.qty),
        uniqueCodes: [...(line.uniqueCodes ?? []), ...scanned.uniqueCodes],
        batchNo: line.batchNo || row.batchNo,
      }
      currentLines.splice(currentLines.indexOf(line), 1, changedLine)
      upd.splice(upd.findIndex(({ id }) => id === line.id) >>> 0, 1, changedLine)
    }
  }
  return { batches, upd, fresh }
}

/** A line that was reduced to the stock loses its newest codes first. Returns the saved ones to delete. */
export function cutCodes(line: SaleLine, { qtyKey, codes }: Pick<Counting, 'qtyKey' | 'codes'>) {
  const saved = savedCodes(line, codes)
  const room = Number(line[qtyKey] || 0) - saved.length
  if (line.uniqueCodes) line.uniqueCodes = line.uniqueCodes.slice(0, Math.max(room, 0))
  return room < 0 ? saved.slice(room).map(({ id }) => ({ id })) : []
}
