import { billsOf } from '../engine/bills'
import { hasBatches } from '../engine/codes'
import { stock } from '../engine/stock'
import { total } from '../engine/views'
import { stockcount } from '../bills/stockcount'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { goods } from '../world/goods'
import { otherThan, type Pieces } from './respect'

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

const skuOf = (goods: string) => goods.split('/')[0]

/** Each submission counts once and whole. One that replaces takes the place of all batches of its goods. */
export function misses(before: Pieces, after: Pieces, { shown, earlier, replaces }: Submission): string[] {
  const wanted = { ...before }
  const own = Object.keys({ ...shown, ...earlier })
  const skus = new Set(own.map(skuOf))
  for (const goods of replaces ? [...Object.keys(before), ...own] : own) {
    if (!replaces) wanted[goods] = (before[goods] ?? 0) + growth(shown[goods], earlier[goods])
    else if (skus.has(skuOf(goods))) wanted[goods] = shown[goods] ?? 0
  }
  return otherThan(wanted, after)
}

/** A count in effect makes the stock of each line what was counted; the rest, and one that isn't in effect, leave it alone. */
export function countRules(world: World, stockId: number) {
  const batchesOf = (skuId: number) => [
    ...new Set([
      '',
      ...goods(world)
        .batches.filter((batch) => hasBatches(world, skuId) && batch.skuId === skuId)
        .map(({ batchNo }) => batchNo),
    ]),
  ]
  const opening = [...stock(world).held(stockId).keys()].flatMap((skuId) =>
    batchesOf(skuId).map((batchNo) => ({ skuId, batchNo, qty: stock(world).qty(stockId, skuId, { batchNo }) })),
  )
  return (): string[] => {
    // The later count holds, whichever was audited first.
    const counted = billsOf(world, stockcount)
      .filter((bill) => bill.firstCheckStatus === 4 && Number(bill.stockId) === stockId && bill.movedAt)
      .sort((one, other) => Date.parse(one.invTime) - Date.parse(other.invTime))
    return opening.flatMap(({ skuId, batchNo, qty }) => {
      const own = counted
        .map(({ lines }) => lines.filter((line) => line.skuId === skuId && (line.batchNo ?? '') === batchNo))
        .findLast((lines) => lines.length)
      const [wanted, is] = [own ? total(own, 'firstQty') : qty, stock(world).qty(stockId, skuId, { batchNo })]
      const name = `${catalogue(world).sku(skuId).productName}${batchNo && `, batch ${batchNo},`}`
      if (wanted !== is) return [`${is} of ${name} in stock, not ${wanted}`]
      // They would lie there a second time, beside those of their batches.
      const isAstray = !batchNo && is > qty && hasBatches(world, skuId)
      return isAstray ? [`${is - qty} of ${name} were counted without their batch`] : []
    })
  }
}
