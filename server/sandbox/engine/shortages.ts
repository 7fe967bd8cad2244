import { refuse, type Fields, type Request } from '../service'
import { hasBatches } from './codes'
import type { Bill, BillKind } from './kind'
import { changeLines } from './lines'
import { ownBill } from './ownership'
import { stock } from './stock'
import { goodsOf } from './views'

interface StockQuestion {
  stockId: unknown
  create?: unknown
  update?: unknown
  remove?: unknown
}

/** The lines that would take more than the warehouse has if these changes were saved. It saves nothing. */
export function shortages(
  { user, world }: Pick<Request, 'user' | 'world'>,
  kind: BillKind,
  id: unknown,
  { stockId, ...changes }: StockQuestion,
) {
  if (!Number(stockId)) refuse('请先选择仓库')
  const savedBill = Number(id) ? ownBill({ user, world }, kind, id) : undefined
  const copy = { lines: structuredClone(savedBill?.lines ?? []) } as Bill
  const savedLineIds = new Set(copy.lines.map((line) => line.id))
  changeLines(world, copy, kind.lines, changes)

  const { qty } = kind.lines
  const remainingByKey = new Map<string, number>()
  return copy.lines.flatMap((line): Fields[] => {
    // A line that names no batch yet, of a SKU that has batches, may use any of them.
    const batchNo = line.batchNo || (hasBatches(world, line.skuId) ? undefined : '')
    const key = `${line.skuId}/${batchNo}`
    const invQty = remainingByKey.get(key) ?? stock(world).qty(Number(stockId), line.skuId, { batchNo })
    remainingByKey.set(key, Math.max(invQty - line[qty], 0))
    if (!line[qty] || line[qty] <= invQty) return []
    return [
      {
        ...goodsOf(world, line),
        ...line,
        id: savedLineIds.has(line.id) ? line.id : 0,
        qty: line[qty],
        [qty]: line[qty],
        invQty,
        differenceQty: line[qty] - invQty,
      },
    ]
  })
}
