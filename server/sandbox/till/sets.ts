import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import type { Sku } from '../world/goods'

/** By the product that is a set: the goods in it, and in which colour. Their sizes go together in their order. */
const sets: Record<number, [productId: number, colorName: string][]> = {
  1027: [
    [1001, '白'],
    [1002, '深蓝'],
  ],
}

/** What a piece of a set takes from the stock; nothing where goods are no set. */
export function partsOfSet(world: World, { productId, skuId }: Sku): Sku[] {
  const parts = sets[productId]
  if (!parts) return []
  const { skus } = catalogue(world)
  const size = skus.filter((sku) => sku.productId === productId).findIndex((sku) => sku.skuId === skuId)
  return parts.flatMap(
    ([id, colour]) => skus.filter((sku) => sku.productId === id && sku.colorName === colour)[size] ?? [],
  )
}
