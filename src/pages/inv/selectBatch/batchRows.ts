import type { BatchAnswer, ChosenBatch, SelectBatch } from '@/bills'
import { FLOAT_CALC } from '@/common'

/** A batch as the back end lists it for a bill. */
export type KnownBatch = Partial<ChosenBatch> & Pick<ChosenBatch, 'skuId' | 'batchNo'>

export interface BatchRow {
  batch: KnownBatch
  nowQty: number
  chosen: boolean
}

/** Each batch with what is recorded of it already. */
export function rowsOf(batches: KnownBatch[], request: SelectBatch): BatchRow[] {
  const { batchNoMap = {}, initialQtyZero, checkCurrentOnly, modifyItem } = request
  return batches.map((batch) => {
    const onBill = initialQtyZero || checkCurrentOnly ? 0 : Number(batch.nowQty ?? 0)
    const nowQty = Number(batchNoMap[batch.batchNo] ?? onBill)
    const isOwn = !!modifyItem?.batchNo && modifyItem.batchNo === batch.batchNo
    return { batch, nowQty, chosen: nowQty > 0 || (isOwn && !!request.canQtyZero) }
  })
}

/** The batch is another line of the bill: its number may be changed from here, but only the bill deletes it. */
export const isOtherLine = ({ batch }: BatchRow, { modifyItem }: Pick<SelectBatch, 'modifyItem'>) =>
  !!batch.billId && !!modifyItem?.id && batch.billId !== modifyItem.id

export const assigned = (rows: BatchRow[]) =>
  rows.reduce((sum, row) => (row.chosen ? FLOAT_CALC.add(sum, row.nowQty) : sum), 0)

/** A batch that is ticked takes the pieces that have none yet. */
export function choose(
  row: BatchRow,
  rows: BatchRow[],
  { lineQty = 0, canQtyZero }: Pick<SelectBatch, 'lineQty' | 'canQtyZero'>,
) {
  row.chosen = !row.chosen
  if (!row.chosen || row.nowQty) return
  row.nowQty = Math.max(lineQty - assigned(rows), canQtyZero ? 0 : 1)
}

export function answerOf(rows: BatchRow[], { modifyItem, modifyIndex }: SelectBatch): BatchAnswer {
  const data = rows
    .filter((row) => row.chosen)
    .map(({ batch, nowQty }): ChosenBatch => ({
      ...batch,
      billId: batch.billId ?? 0,
      productionDate: batch.productionDate ?? '',
      expirationDate: batch.expirationDate ?? '',
      nowQty,
      nowQtyClone: Number(batch.nowQty ?? 0),
    }))
  return { data, modifyItem, modifyIndex }
}
