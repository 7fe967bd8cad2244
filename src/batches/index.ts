import { FLOAT_CALC } from '@/common'

/*
 * A line of a bill is goods and their batch. Whoever shows, counts or changes lines asks here whether there are batches,
 * which pieces a batch takes, and which lines are several of one article.
 */

/** Whether this chain has batches. Where it has none, goods that are marked for them are goods like all others. */
export const hasBatches = ({ Sys_batchmanagement }: { Sys_batchmanagement?: unknown }) => Sys_batchmanagement === '1'

/** What a bill says of its batches: nothing where its lines have none. */
export interface BatchRules {
  /** A batch that the warehouse doesn't know yet may be made from here. */
  isAdd?: boolean
}
export const mayMakeBatches = (rules?: BatchRules) => !!rules?.isAdd

interface Line {
  skuId: number
  rowStatus?: string
}
/** Whether an article stands on several lines, such as one for each batch: then one number can't be that of them all. */
export function severalLinesOf(lines: readonly Line[]) {
  const counts = new Map<number, number>()
  for (const { skuId, rowStatus } of lines) {
    if (rowStatus !== 'del') counts.set(Number(skuId), (counts.get(Number(skuId)) ?? 0) + 1)
  }
  return ({ skuId }: Line) => (counts.get(Number(skuId)) ?? 0) > 1
}

/** An article's name with its batch: two batches of it may stand side by side. */
export const withBatch = (name: string, batchNo?: string) => [name, batchNo].filter(Boolean).join(' ')

/** Pieces that are spread over batches. */
export interface Portion {
  batchNo: string
  qty: number
}
export const piecesIn = (portions: readonly Portion[]) =>
  portions.reduce((sum, { qty }) => FLOAT_CALC.add(sum, Number(qty) || 0), 0)

/**
 * The pieces that a new batch takes of a line: those that have none yet; where all have theirs, those of the batch that the
 * line was in, which is then empty.
 */
export function piecesForNew(portions: readonly Portion[], lineQty: number, formerBatch?: string) {
  const free = FLOAT_CALC.subtract(lineQty, piecesIn(portions))
  if (free > 0) return { qty: free }
  const former = portions.find(({ batchNo, qty }) => !!batchNo && batchNo === formerBatch && qty > 0)
  return former ? { qty: former.qty, from: former.batchNo } : { qty: 0 }
}
