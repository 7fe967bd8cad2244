import type { ChosenBatch } from '@/bills'
import type { OmniLine } from '../omniNote'

/** Pieces of one batch that have been counted for a line. */
export interface BatchEntry {
  id?: number
  skuId: number
  skuCode: string
  barcode: string
  productName: string
  spec?: string
  batchNo: string
  originBatchNo: string
  productionDate: string
  expirationDate: string
  expirationTime?: string
  checkQty: number
  validityMgt?: boolean
  validDays?: number
}

/** What a choice changes: a batch with another number of pieces goes, and comes anew. */
export function batchChanges(line: OmniLine, known: BatchEntry[], chosen: ChosenBatch[]) {
  const now = new Map(chosen.map((batch) => [batch.batchNo, batch]))
  const isSame = (entry: BatchEntry) => Number(now.get(entry.batchNo)?.nowQty ?? 0) === Number(entry.checkQty)
  const kept = known.filter(isSame).map(({ batchNo }) => batchNo)
  const { skuId, skuCode, barcode, productName, productSpec: spec, validityMgt, validDays } = line
  const add = chosen
    .filter((batch) => !kept.includes(batch.batchNo))
    .map(({ batchNo, productionDate, expirationDate, nowQty }): BatchEntry => ({
      skuId,
      skuCode,
      barcode,
      productName,
      spec,
      batchNo,
      originBatchNo: batchNo,
      productionDate,
      expirationDate,
      expirationTime: expirationDate,
      checkQty: nowQty,
      validityMgt,
      validDays,
    }))
  return { add, del: known.filter((entry) => !isSame(entry)).flatMap(({ id }) => id ?? []) }
}
