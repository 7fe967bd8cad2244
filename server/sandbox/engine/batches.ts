import type { World } from '../world'
import { goods, type Batch } from '../world/goods'
import { stock } from './stock'

/** The batches of a SKU that a warehouse owns or has pieces of. Without a warehouse, all batches of the SKU. */
export function batchesOf(world: World, skuId: unknown, stockId?: unknown): Batch[] {
  const here = Number(stockId)
  const own = goods(world).batches.filter((batch) => batch.skuId === Number(skuId))
  const known = own.filter((batch) => !here || batch.stockId === here || stock(world).qty(here, batch.skuId, batch) > 0)
  // The warehouse's own batches come last, and so replace the others.
  known.sort((one, other) => Number(one.stockId === here) - Number(other.stockId === here))
  return [...new Map(known.map((batch) => [batch.batchNo, { ...batch, ...(here && { stockId: here }) }])).values()]
}
