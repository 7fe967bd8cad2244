/**
 * A line of a bill is goods of one batch. Code that shows, counts or changes lines uses these functions to learn whether there are
 * batches, which pieces belong to a batch, and which lines have the same article.
 */
import { FLOAT_CALC } from '@/common'

/** Whether this chain uses batches. If not, goods marked for batches are treated like all others. */
export const hasBatches = ({ Sys_batchmanagement }: { Sys_batchmanagement?: unknown }) => Sys_batchmanagement === '1'

/** How a bill handles batches; undefined where its lines have none. */
export interface BatchRules {
  /** Batches that the warehouse doesn't know yet can be created from here. */
  isAdd?: boolean
}
export const mayMakeBatches = (rules?: BatchRules) => !!rules?.isAdd

interface Line {
  skuId: number
  rowStatus?: string
}
/** Whether an article has several lines, such as one for each batch: then one quantity can't be that of all of them. */
export function isRepeatedIn(lines: readonly Line[]) {
  const counts = new Map<number, number>()
  for (const { skuId, rowStatus } of lines) {
    if (rowStatus !== 'del') counts.set(Number(skuId), (counts.get(Number(skuId)) ?? 0) + 1)
  }
  return ({ skuId }: Line) => (counts.get(Number(skuId)) ?? 0) > 1
}

/** An article's name with its batch, since two batches of it may be listed together. */
export const withBatch = (name: string, batchNo?: string) => [name, batchNo].filter(Boolean).join(' ')

/** Pieces that are divided among batches. */
export interface Portion {
  batchNo: string
  qty: number
}
export const piecesIn = (portions: readonly Portion[]) =>
  portions.reduce((sum, { qty }) => FLOAT_CALC.add(sum, Number(qty) || 0), 0)

/**
 * The codes of single pieces for each line, once other batches were chosen for these goods. A line keeps as many as it has pieces;
 * the rest goes to lines that have more. Lines that have gone are given with a quantity of 0.
 */
export function spreadCodes(lines: readonly { qty: number; codes: readonly string[] }[]): string[][] {
  const spareCodes = lines.flatMap(({ qty, codes }) => codes.slice(qty))
  return lines.map(({ qty, codes }) => {
    const keptCodes = codes.slice(0, qty)
    return [...keptCodes, ...spareCodes.splice(0, qty - keptCodes.length)]
  })
}

/**
 * The pieces of a line that a new batch gets: those without a batch; when all have one, those of the line's last batch, which is
 * then empty.
 */
export function piecesForNew(portions: readonly Portion[], lineQty: number, formerBatch?: string) {
  const free = FLOAT_CALC.subtract(lineQty, piecesIn(portions))
  if (free > 0) return { qty: free }
  const former = portions.find(({ batchNo, qty }) => !!batchNo && batchNo === formerBatch && qty > 0)
  return former ? { qty: former.qty, from: former.batchNo } : { qty: 0 }
}
