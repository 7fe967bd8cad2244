import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import type { Sku } from '../world/goods'

/** The parts of each set, by its product. Its sizes match the parts' sizes in order. */
const sets: Record<number, [productId: number, colorName: string][]> = {
  1027: [
    [1001, '白'],
    [1002, '深蓝'],
  ],
}

/** The SKUs that a piece of a set takes from the stock; nothing for other goods. */
export function partsOfSet(world: World, { productId, skuId }: Sku): Sku[] {
  const parts = sets[productId]
  if (!parts) return []
  const { skus } = catalogue(world)
  const size = skus.filter((sku) => sku.productId === productId).findIndex((sku) => sku.skuId === skuId)
  return parts.flatMap(
    ([id, colour]) => skus.filter((sku) => sku.productId === id && sku.colorName === colour)[size] ?? [],
  )
}
