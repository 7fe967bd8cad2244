import { billsOf } from '../engine/bills'
import { stock } from '../engine/stock'
import { stockcount } from '../bills/stockcount'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { otherThan, type Pieces } from './respect'
import { piecesOf } from './stock'

/** What a device submits. */
export interface Submission {
  /** What its screen showed, and what of it had been submitted before. */
  shown: Pieces
  earlier: Pieces
  /** In place of what is there, after a question where that is a colleague's. */
  replaces: boolean
}

/** What a device adds: fewer than it has submitted before take nothing away. */
const growth = (shown = 0, earlier = 0) => Math.max(0, shown - earlier)

/** Each submission counts once and whole. */
export function misses(before: Pieces, after: Pieces, { shown, earlier, replaces }: Submission): string[] {
  const wanted = { ...before }
  for (const goods of Object.keys({ ...shown, ...earlier }))
    wanted[goods] = replaces ? (shown[goods] ?? 0) : (before[goods] ?? 0) + growth(shown[goods], earlier[goods])
  return otherThan(wanted, after)
}

/** A count in effect makes the stock what was counted, and one that isn't leaves it alone. */
export function countRules(world: World, stockId: number) {
  const opening = stock(world).held(stockId)
  return (): string[] => {
    const counted = billsOf(world, stockcount).filter(
      (bill) => bill.firstCheckStatus === 4 && Number(bill.stockId) === stockId && bill.movedAt,
    )
    return [...opening].flatMap(([skuId, was]) => {
      const last = counted.findLast(({ lines }) => lines.some((line) => line.skuId === skuId))
      const [wanted, is] = [last ? (piecesOf(last, 'firstQty')[skuId] ?? 0) : was, stock(world).qty(stockId, skuId)]
      return wanted === is ? [] : [`${is} of ${catalogue(world).sku(skuId).productName} in stock, not ${wanted}`]
    })
  }
}
