import type { Parameters } from '@/api'
import { hasBatches } from '@/batches'
import type { BillLine, CodesKey } from './line'
import { savedCodes } from './uniqueCodes'

/**
 * Goods are marked for unique codes and batches once and for all. A line keeps the mark only where it means something: the
 * chain and this kind of bill have codes, or the chain has batches. Else it is counted like all others.
 */
export function markLines(
  lines: BillLine[],
  { hasCodes, codesKey, codesOnBill }: { hasCodes: boolean; codesKey?: CodesKey; codesOnBill?: unknown },
  parameters: Parameters,
) {
  const codes = hasCodes && parameters.Sys0025 === '1'
  const batches = hasBatches(parameters)
  /** The chain lets such goods be typed, too: then a line without codes stays typed. */
  const isTyped = (line: BillLine) =>
    parameters.Sys0026 === '0' && !codesOnBill && !savedCodes(line, codesKey).length && !line.uniqueCodes?.length
  for (const line of lines) {
    if (line.uniqueMgt && (!codes || isTyped(line))) line.uniqueMgt = false
    if (line.lotMgt && !batches) line.lotMgt = false
  }
}
