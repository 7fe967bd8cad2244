import type { Parameters } from '@/api'
import { hasBatches } from '@/batches'
import { isByCodes, uniqueModeIn } from '@/scan'
import type { BillLine, CodesKey } from './line'
import { savedCodes } from './uniqueCodes'

/** A line that is counted on this device has its codes in a field of its own. */
type Line = BillLine & { productUniqueCode?: string[] }

/**
 * Goods are marked for unique codes and batches in their master data. A line keeps the mark only if it applies: the
 * chain and this kind of bill have codes, or the chain has batches. Otherwise the line is counted like all others.
 */
export function markLines(
  lines: Line[],
  { hasCodes, codesKey, codesOnBill }: { hasCodes: boolean; codesKey?: CodesKey; codesOnBill?: unknown },
  parameters: Parameters,
) {
  const mode = hasCodes ? uniqueModeIn(parameters) : ''
  const batches = hasBatches(parameters)
  /** Whether a line may have unique codes. For kinds with `codesOnBill`, lines are loaded without their codes. */
  const mayHaveCodes = (line: Line) =>
    codesOnBill
      ? !!mode
      : isByCodes(line, [savedCodes(line, codesKey), line.uniqueCodes ?? [], line.productUniqueCode ?? []].flat(), mode)
  for (const line of lines) {
    if (line.uniqueMgt && !mayHaveCodes(line)) line.uniqueMgt = false
    if (line.lotMgt && !batches) line.lotMgt = false
  }
}
