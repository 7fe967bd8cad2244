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
  const sameSourceLines = lines.filter(isOfSameSource(line))
  const linesInBatch = sameSourceLines.filter((other) => (batchOf(other) ?? '') === batchNo)
  const hasId = (id: number) => (other: BillLine) => !!id && other.id === id
  return sameSourceLines.find(hasId(billId)) ?? linesInBatch.find(hasId(line.id)) ?? linesInBatch[0]
}
