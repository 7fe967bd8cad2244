import type { BatchQuantity } from '../questions/keys'
import type { BillLine } from './line'
import { isOfSameSource } from './source'

/**
 * The line of the same source that already has the chosen batch: a second one would book its pieces twice. The
 * service's list of batches may name it in `billId`.
 */
export function lineOfBatch(
  lines: BillLine[],
  line: BillLine,
  { billId, batchNo }: BatchQuantity,
  batchOf = (line: BillLine) => line.batchNo,
) {
  const own = lines.filter(isOfSameSource(line))
  const found = own.filter((other) => (batchOf(other) ?? '') === batchNo)
  const isIt = (wanted: number) => (other: BillLine) => !!wanted && other.id === wanted
  return own.find(isIt(billId)) ?? found.find(isIt(line.id)) ?? found[0]
}
