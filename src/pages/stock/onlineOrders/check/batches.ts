import { call, rowsFrom, type Translate } from '@/api'
import type { BatchQuantity } from '@/bills/questions'
import { resolve } from '@/changes'
import type { CountedBatch } from '../assumed'
import { everything, type OmniLine } from '../omniNote'

/** Pieces of one batch that have been counted for a line. */
export interface BatchEntry extends CountedBatch {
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

/** The changes that follow from a choice: a batch whose quantity has changed is deleted and added again. */
export function batchChanges(line: OmniLine, currentEntries: BatchEntry[], chosenBatches: BatchQuantity[]) {
  const chosenByBatchNo = new Map(chosenBatches.map((batch) => [batch.batchNo, batch]))
  const isSame = (entry: BatchEntry) =>
    Number(chosenByBatchNo.get(entry.batchNo)?.nowQty ?? 0) === Number(entry.checkQty)
  const unchangedBatchNos = currentEntries.filter(isSame).map(({ batchNo }) => batchNo)
  const { skuId, skuCode, barcode, productName, productSpec: spec, validityMgt, validDays } = line
  const add = chosenBatches
    .filter((batch) => !unchangedBatchNos.includes(batch.batchNo))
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
  return { add, del: currentEntries.filter((entry) => !isSame(entry)).flatMap(({ id }) => id ?? []) }
}

/** The pieces of a line that have been counted, by their batches. */
export const batchesOf = async (soId: number, { skuId, seq: soSeq }: OmniLine, options?: { quiet: boolean }) =>
  rowsFrom<BatchEntry>(
    await call.post(
      'omsPort',
      'OmsDnOmniCheckManagement/QueryDnSimpBatch',
      { soId, skuId, soSeq, ...everything },
      options,
    ),
  )

/** Pieces by batch. */
export type Spread = Record<string, number>

export const spreadOf = (entries: Pick<BatchEntry, 'batchNo' | 'checkQty'>[]): Spread =>
  Object.fromEntries(entries.map(({ batchNo, checkQty }) => [batchNo, Number(checkQty)]))

/**
 * Merges a choice with what the line has by now. If the user has changed nothing, a colleague's correction stays. If both
 * have changed the batches, the user chooses; returns nothing if the user goes back instead.
 */
export async function mergeBatches(
  shownSpread: Spread,
  currentEntries: BatchEntry[],
  chosenBatches: BatchQuantity[],
  t: Translate,
) {
  const currentSpread = spreadOf(currentEntries)
  const chosenSpread = Object.fromEntries(chosenBatches.map(({ batchNo, nowQty }) => [batchNo, nowQty]))
  const batchNos = [...new Set([shownSpread, currentSpread, chosenSpread].flatMap(Object.keys))]
  const withAllBatches = (spread: Spread) =>
    Object.fromEntries(batchNos.map((batchNo) => [batchNo, spread[batchNo] ?? 0]))
  const merged = await resolve({
    shown: withAllBatches(shownSpread),
    typed: withAllBatches(chosenSpread),
    now: withAllBatches(currentSpread),
    // One of the two versions is taken whole: a mix of both would have too many pieces or too few.
    together: [batchNos],
    factsOf: (record) => Object.entries(record).map(([key, qty]) => ({ key, label: key, text: String(qty) })),
    t,
  })
  if (!merged) return undefined
  const isAsChosen = (batchNo: string) => merged[batchNo] === (chosenSpread[batchNo] ?? 0)
  return batchNos.every(isAsChosen)
    ? chosenBatches
    : currentEntries.map((entry) => ({ ...entry, billId: 0, nowQty: Number(entry.checkQty) }))
}
