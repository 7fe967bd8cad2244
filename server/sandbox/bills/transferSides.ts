import type { Bill } from '../engine/kind'
import { money, total } from '../engine/views'
import type { Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'

/*
 * A transfer is one record with two sides. The sending side makes it and fills the out quantities; once that side has
 * taken effect, the receiving side fills the in quantities of the same lines.
 */

export const outSide = { qty: 'outQty', codes: 'outCodes', batchOf: (line: { batchNo: string }) => line.batchNo }
export const inSide = {
  qty: 'inQty',
  codes: 'inCodes',
  batchOf: (line: { inBatchNo?: string; batchNo: string }) => line.inBatchNo || line.batchNo,
}

/** How many pieces of each SKU are still to come, in whatever batch. Below 0 there are too many. */
export function missingPieces({ lines }: Pick<Bill, 'lines'>) {
  const missingBySku = new Map<number, number>()
  for (const line of lines)
    missingBySku.set(line.skuId, (missingBySku.get(line.skuId) ?? 0) + (line.outQty ?? 0) - (line.inQty ?? 0))
  return missingBySku
}

/** The lines that did not arrive as they were sent. */
export function differingLines(bill: Bill) {
  const { lines } = bill
  const missingBySku = missingPieces(bill)
  return lines.filter((line) => missingBySku.get(line.skuId) && line.outQty !== line.inQty)
}

/** Pieces without a batch are assigned to the batches that are still missing. */
export function splitByBatch({ lines }: Bill, row: Fields): Fields[] {
  const parts: Fields[] = []
  let remainingQty = Number(row.inQty ?? 0)
  for (const line of row.inBatchNo ? [] : lines) {
    const inQty = Math.min(remainingQty, (line.outQty ?? 0) - (line.inQty ?? 0))
    if (line.skuId !== Number(row.skuId) || !line.batchNo || inQty <= 0) continue
    parts.push({ ...row, inQty, inBatchNo: inSide.batchOf(line as { batchNo: string }) })
    remainingQty -= inQty
  }
  return parts.length ? [...parts, ...(remainingQty ? [{ ...row, inQty: remainingQty }] : [])] : [row]
}

/** 1 not sent yet, 3 on the way, 4 received, 0 voided. */
export function businessStatus({ outBillStatus, inBillStatus }: Bill) {
  if (outBillStatus > 4) return 0
  return inBillStatus === 4 ? 4 : outBillStatus === 4 ? 3 : 1
}

/** The pieces and the money of one side. */
export function sideTotals(world: World, bill: Bill, qty: 'outQty' | 'inQty') {
  const { sku } = catalogue(world)
  return {
    qty: total(bill.lines, qty),
    amount: money(bill.lines.reduce((sum, line) => sum + (line[qty] ?? 0) * sku(line.skuId).retailPrice, 0)),
  }
}
