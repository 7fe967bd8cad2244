import type { Line } from '../engine/kind'
import { rowsOf } from '../engine/lines'
import { pageOf } from '../engine/list'
import { goodsOf } from '../engine/views'
import { refuse, type Fields } from '../service'
import type { World } from '../world'

/** A number of pieces of a SKU, or of one of its batches. */
export interface Pieces {
  skuId: number
  batchNo: string
  qty: number
}

/** What a handheld has counted, with the codes of single pieces. */
export interface Counted extends Pieces {
  codes: string[]
}

/** The field for codes differs between kinds, and has texts or records. */
const codesIn = ({ productUniqueCodes, invUniqueDto, invDoReviewUniqueDto }: Fields): string[] =>
  rowsOf(productUniqueCodes ?? invUniqueDto ?? invDoReviewUniqueDto).map((code) =>
    typeof code === 'object' ? code.productUniqueCode : code,
  )

export function countedIn(rows: unknown): Counted[] {
  const counted = rowsOf(rows).map((row) => ({
    skuId: Number(row.skuId),
    batchNo: row.batchNo || '',
    qty: Number(row.qty),
    codes: codesIn(row),
  }))
  if (!counted.length) refuse('请先扫描商品')
  if (counted.some(({ qty }) => !Number.isInteger(qty) || qty <= 0)) refuse('明细数量必须是大于0的整数')
  return counted
}

/** Subtracts taken pieces from lines: first from lines of the same batch, the rest from all lines of the SKU in order. */
export function without(lines: Pieces[], taken: Pieces[]): Pieces[] {
  const remainingLines = lines.map((line) => ({ ...line }))
  for (const piece of taken.map((each) => ({ ...each }))) {
    const skuLines = remainingLines.filter(({ skuId }) => skuId === piece.skuId)
    for (const line of [...skuLines.filter(({ batchNo }) => batchNo === piece.batchNo), ...skuLines]) {
      const pieces = Math.min(line.qty, piece.qty)
      line.qty -= pieces
      piece.qty -= pieces
    }
  }
  return remainingLines
}

/** One page of what can be scanned: a row for each SKU and batch, also when nothing is left. */
export function scanPage(
  world: World,
  openPieces: Pieces[],
  input: Fields,
  extraFieldsOf: (line: Pieces) => Fields = () => ({}),
) {
  const lines = new Map<string, Pieces>()
  for (const { skuId, batchNo, qty } of openPieces) {
    const key = `${skuId}/${batchNo}`
    lines.set(key, { skuId, batchNo, qty: Math.max(qty, 0) + (lines.get(key)?.qty ?? 0) })
  }
  const show = (line: Pieces) => {
    const { uniqueMgt: _mark, ...goods } = goodsOf(world, line)
    return { ...goods, sizeName: goods.size, ...line, ...extraFieldsOf(line) }
  }
  return { pagedResultDtoList: pageOf([...lines.values()], input, show) }
}

export const piecesOf = (lines: Line[], qty: string): Pieces[] =>
  lines.map((line) => ({ skuId: line.skuId, batchNo: line.batchNo, qty: line[qty] ?? 0 }))
