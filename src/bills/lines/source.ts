/** The fields in which lines name the line of another bill that they were made of. Each service has its own. */
interface SourcedLine {
  skuId: number
  arrivalOrderDtlId?: number | null
  returnOrderDtlId?: number | null
  sbillNo?: string | null
  sbillSeq?: number | null
}
const fields = ['arrivalOrderDtlId', 'returnOrderDtlId', 'sbillNo', 'sbillSeq'] as const

/**
 * Whether two lines have the same source. A SKU from two orders has two lines, even in one batch: each has its own
 * price, and its own order to fill.
 */
export const isOfSameSource = (line: SourcedLine) => (other: SourcedLine) =>
  other.skuId === line.skuId && fields.every((field) => String(other[field] || '') === String(line[field] || ''))
