import { FLOAT_CALC } from '@/common'
import type { OmniLine } from '../omniNote'
import type { Spread } from './batches'

/** A line with the codes of single pieces that have been counted for it. */
export interface CheckedLine extends OmniLine {
  uniqueList: string[]
  /** How many pieces of which batch it has. */
  batches: Spread
}

const lacks = (line: CheckedLine) => Number(line.checkQty) < Number(line.qty)
const hasTooMany = (line: CheckedLine) => Number(line.checkQty) > Number(line.qty)
const last = <T>(rows: T[]) => rows[rows.length - 1] as T | undefined

/** Assigns the codes that the back end has counted, each to a line with a piece that has no code yet. */
export function withCodes(lines: OmniLine[], codes: { skuId: number; productUniqueCode: string }[]): CheckedLine[] {
  const checkedLines = lines.map((line) => ({ ...line, uniqueList: [], batches: {} }) as CheckedLine)
  for (const { skuId, productUniqueCode } of codes) {
    const skuLines = checkedLines.filter((line) => line.skuId === skuId)
    const line = skuLines.find(({ uniqueList, checkQty }) => uniqueList.length < Number(checkQty)) ?? last(skuLines)
    line?.uniqueList.push(productUniqueCode)
  }
  return checkedLines
}

/**
 * Adds a piece to a line, or removes it: the same goods may stand in an order twice. It is added to the first line that still
 * lacks some. It is removed from a line that has too many because the buyer has cancelled some, else from the line that holds
 * its code, else from the last line with pieces. If any lines have its batch, it is only removed from these.
 */
export function countPiece(
  lines: CheckedLine[],
  { skuId, qty, code, batchNo = '' }: { skuId: number; qty: 1 | -1; code?: string; batchNo?: string },
) {
  const skuLines = lines.filter((line) => line.skuId === skuId)
  const holder = skuLines.find(({ uniqueList }) => !!code && uniqueList.includes(code))
  const linesInBatch = skuLines.filter(({ batches }) => batches[batchNo] > 0)
  const linesWithPieces = (linesInBatch.length ? linesInBatch : skuLines).filter(({ checkQty }) => Number(checkQty) > 0)
  const line =
    qty > 0
      ? (skuLines.find(lacks) ?? last(skuLines))
      : (linesWithPieces.find(hasTooMany) ?? linesWithPieces.find((other) => other === holder) ?? last(linesWithPieces))
  if (!line) return undefined
  line.checkQty = FLOAT_CALC.add(Number(line.checkQty), qty)
  if (batchNo) line.batches = { ...line.batches, [batchNo]: FLOAT_CALC.add(line.batches[batchNo] ?? 0, qty) }
  if (code && qty > 0) line.uniqueList = [...line.uniqueList, code]
  if (holder && qty < 0) {
    holder.uniqueList = holder.uniqueList.filter((other) => other !== code)
    // The line that had this code gets the code of another piece instead.
    if (holder !== line) holder.uniqueList.push(...line.uniqueList.splice(-1))
  }
  return line
}

export const checkedOf = (lines: OmniLine[], skuId?: number) =>
  lines.reduce(
    (sum, line) => (skuId === undefined || line.skuId === skuId ? FLOAT_CALC.add(sum, Number(line.checkQty)) : sum),
    0,
  )
export const orderedOf = (lines: OmniLine[]) => lines.reduce((sum, line) => FLOAT_CALC.add(sum, Number(line.qty)), 0)

/** The lines that are not complete, with how many pieces they lack; below zero they have too many. */
export const differences = <T extends OmniLine>(lines: T[]) =>
  lines
    .map((line) => ({ line, missing: FLOAT_CALC.subtract(Number(line.qty), Number(line.checkQty)) }))
    .filter(({ missing }) => missing)
