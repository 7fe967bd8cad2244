import { billsOf } from '../engine/bills'
import { hasBatches } from '../engine/codes'
import { stock } from '../engine/stock'
import { total } from '../engine/views'
import { stockcount } from '../bills/stockcount'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { goods } from '../world/goods'
import { pieceDifferences, type Pieces } from './overwrites'

/** What a device submits. */
export interface Submission {
  /** What the device's screen showed, and what the device had submitted before. */
  shown: Pieces
  earlier: Pieces
  /** Whether the submission replaces earlier quantities. If these are a colleague's, the user is asked first. */
  replaces: boolean
}

/** What a device adds. A lower count than it has submitted before removes nothing. */
const growth = (shown = 0, earlier = 0) => Math.max(0, shown - earlier)

const skuOf = (goods: string) => goods.split('/')[0]

/** Each submission counts once and completely. A replacing submission takes the place of all batches of its goods. */
export function misses(before: Pieces, after: Pieces, { shown, earlier, replaces }: Submission): string[] {
  const expectedPieces = { ...before }
  const submittedGoods = Object.keys({ ...shown, ...earlier })
  const skus = new Set(submittedGoods.map(skuOf))
  for (const goods of replaces ? [...Object.keys(before), ...submittedGoods] : submittedGoods) {
    if (!replaces) expectedPieces[goods] = (before[goods] ?? 0) + growth(shown[goods], earlier[goods])
    else if (skus.has(skuOf(goods))) expectedPieces[goods] = shown[goods] ?? 0
  }
  return pieceDifferences(expectedPieces, after)
}

/**
 * A count in effect sets the stock of each line to what was counted. Other goods, and counts that aren't in effect,
 * change nothing.
 */
export function countRules(world: World, stockId: number) {
  const batchesOf = (skuId: number) => [
    ...new Set([
      '',
      ...goods(world)
        .batches.filter((batch) => hasBatches(world, skuId) && batch.skuId === skuId)
        .map(({ batchNo }) => batchNo),
    ]),
  ]
  const opening = [...stock(world).qtyBySku(stockId).keys()].flatMap((skuId) =>
    batchesOf(skuId).map((batchNo) => ({ skuId, batchNo, qty: stock(world).qty(stockId, skuId, { batchNo }) })),
  )
  return (): string[] => {
    // The later count is valid, whichever count was audited first.
    const counts = billsOf(world, stockcount)
      .filter((bill) => bill.firstCheckStatus === 4 && Number(bill.stockId) === stockId && bill.movedAt)
      .sort((one, other) => Date.parse(one.invTime) - Date.parse(other.invTime))
    return opening.flatMap(({ skuId, batchNo, qty }) => {
      const countedLines = counts
        .map(({ lines }) => lines.filter((line) => line.skuId === skuId && (line.batchNo ?? '') === batchNo))
        .findLast((lines) => lines.length)
      const [expectedQty, actualQty] = [
        countedLines ? total(countedLines, 'firstQty') : qty,
        stock(world).qty(stockId, skuId, { batchNo }),
      ]
      const name = `${catalogue(world).sku(skuId).productName}${batchNo && `, batch ${batchNo},`}`
      if (expectedQty !== actualQty) return [`${actualQty} of ${name} in stock, not ${expectedQty}`]
      // These pieces would be in stock twice, since they also count in their batches.
      const isAstray = !batchNo && actualQty > qty && hasBatches(world, skuId)
      return isAstray ? [`${actualQty - qty} of ${name} were counted without their batch`] : []
    })
  }
}
