import type { Parameters } from '@/api'
import { hasBatches } from '@/batches'
import type { BillLine } from './line'

/**
 * Goods are marked for unique codes and batches once and for all. A line keeps the mark only where it means something: the
 * chain and this kind of bill have codes, or the chain has batches. Else it is counted like all others.
 */
export function markLines(lines: BillLine[], { hasCodes }: { hasCodes: boolean }, parameters: Parameters) {
  const codes = hasCodes && parameters.Sys0025 === '1'
  const batches = hasBatches(parameters)
  if (codes && batches) return
  for (const line of lines) {
    if (line.uniqueMgt && !codes) line.uniqueMgt = false
    if (line.lotMgt && !batches) line.lotMgt = false
  }
}
