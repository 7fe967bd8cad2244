import { piecesForNew, piecesIn } from '@/batches'
import { FLOAT_CALC, patch } from '@/common'
import type { BatchAnswer, BatchQuantity, SelectBatch } from '@/bills/questions'

/** A batch as the back end lists it for a bill. */
export type KnownBatch = Partial<BatchQuantity> & Pick<BatchQuantity, 'skuId' | 'batchNo'>

export interface BatchRow {
  batch: KnownBatch
  nowQty: number
  chosen: boolean
}

/** The batches, each with the quantity already recorded for it. */
export function rowsOf(batches: KnownBatch[], request: SelectBatch): BatchRow[] {
  const { batchNoMap = {}, initialQtyZero, checkCurrentOnly, modifyItem } = request
  return batches.map((listed) => {
    // The back end returns one line for each batch, whose pieces may belong to another order.
    const ownId = request.ownLines?.[listed.billId ?? 0]
    const batch =
      ownId === undefined ? listed : { ...listed, billId: ownId, nowQty: Number(batchNoMap[listed.batchNo] ?? 0) }
    const onBill = initialQtyZero || checkCurrentOnly ? 0 : Number(batch.nowQty ?? 0)
    const nowQty = Number(batchNoMap[batch.batchNo] ?? onBill)
    const isOwn = !!modifyItem?.batchNo && modifyItem.batchNo === batch.batchNo
    return { batch, nowQty, chosen: nowQty > 0 || (isOwn && !!request.canQtyZero) }
  })
}

/** Whether the batch is another line of the bill. Its quantity may be changed here, but only the bill deletes it. */
export const isOtherLine = ({ batch }: BatchRow, { modifyItem }: Pick<SelectBatch, 'modifyItem'>) =>
  !!batch.billId && !!modifyItem?.id && batch.billId !== modifyItem.id

const portions = (rows: BatchRow[]) =>
  rows.filter(({ chosen }) => chosen).map(({ batch: { batchNo }, nowQty }) => ({ batchNo, qty: nowQty }))
export const assigned = (rows: BatchRow[]) => piecesIn(portions(rows))

/** Ticks or unticks a batch. A ticked one takes the pieces that have no batch yet. */
export function choose(
  row: BatchRow,
  rows: BatchRow[],
  { lineQty = 0, canQtyZero }: Pick<SelectBatch, 'lineQty' | 'canQtyZero'>,
) {
  row.chosen = !row.chosen
  if (!row.chosen || row.nowQty) return
  const free = FLOAT_CALC.subtract(lineQty, assigned(rows))
  row.nowQty = free > 0 ? free : canQtyZero ? 0 : 1
}

/**
 * Gives pieces of the line to a batch that was just made for it: those without a batch or, if all have one, those of the
 * line's former batch.
 */
export function fillNewBatch(newRow: BatchRow, rows: BatchRow[], { lineQty = 0, canQtyZero, modifyItem }: SelectBatch) {
  const { qty, from } = piecesForNew(portions(rows), lineQty, modifyItem?.batchNo)
  const former = from && rows.find(({ batch }) => batch.batchNo === from)
  if (former) patch(former, { nowQty: 0, chosen: false })
  patch(newRow, { chosen: true, nowQty: qty || (canQtyZero ? 0 : 1) })
}

/**
 * The batches that a count leaves unticked. `emptied` ones have a line, which is kept with 0 pieces: without it the books
 * would keep their stock. `unknown` ones have stock in the books, but no line. Batches in other zones are counted there.
 */
export function uncountedBatches(rows: BatchRow[], { offline, isZoning, batchNoMap = {} }: SelectBatch) {
  const uncountedRows = offline && !isZoning ? rows.filter(({ chosen }) => !chosen) : []
  const hasLine = ({ batch }: BatchRow) => batch.batchNo in batchNoMap
  return {
    emptied: uncountedRows.filter(hasLine),
    unknown: uncountedRows.filter((row) => !hasLine(row) && Number(row.batch.invQty) > 0),
  }
}

export function answerOf(rows: BatchRow[], { modifyItem, modifyIndex }: SelectBatch): BatchAnswer {
  const data = rows
    .filter((row) => row.chosen)
    .map(({ batch, nowQty }): BatchQuantity => ({
      ...batch,
      billId: batch.billId ?? 0,
      productionDate: batch.productionDate ?? '',
      expirationDate: batch.expirationDate ?? '',
      nowQty,
      nowQtyClone: Number(batch.nowQty ?? 0),
    }))
  return { data, modifyItem, modifyIndex }
}
