import type { BatchQuantity } from '../questions/keys'
import type { BillLine } from './line'

/**
 * The line that has a chosen batch already: a second one would book its pieces twice. The service's list of batches names it in
 * `billId`, or not.
 */
export function lineOfBatch(
  lines: BillLine[],
  { id, skuId }: BillLine,
  { billId, batchNo }: BatchQuantity,
  batchOf = (line: BillLine) => line.batchNo,
) {
  const found = lines.filter((line) => line.skuId === skuId && (batchOf(line) ?? '') === batchNo)
  const isIt = (wanted: number) => (line: BillLine) => !!wanted && line.id === wanted
  return lines.find(isIt(billId)) ?? found.find(isIt(id)) ?? found[0]
}
