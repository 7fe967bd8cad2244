import type { World } from '../world'
import { goods, type Batch } from '../world/goods'
import { stock } from './stock'

/** The batches of a SKU that a warehouse owns or has pieces of. Without a warehouse, all batches of the SKU. */
export function batchesOf(world: World, skuId: unknown, stockId?: unknown): Batch[] {
  const askedStockId = Number(stockId)
  const skuBatches = goods(world).batches.filter((batch) => batch.skuId === Number(skuId))
  const batches = skuBatches.filter(
    (batch) =>
      !askedStockId || batch.stockId === askedStockId || stock(world).qty(askedStockId, batch.skuId, batch) > 0,
  )
  // The warehouse's own batches come last, and so replace the others.
  batches.sort((one, other) => Number(one.stockId === askedStockId) - Number(other.stockId === askedStockId))
  return [
    ...new Map(
      batches.map((batch) => [batch.batchNo, { ...batch, ...(askedStockId && { stockId: askedStockId }) }]),
    ).values(),
  ]
}
