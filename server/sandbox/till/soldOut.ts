import type { Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'

/** Goods that the shops have declared sold out, with what may still be sold of each SKU. */
export const soldOut = (world: Pick<World, 'keep'>) => world.keep('soldOut', () => new Map([[1018, 0], [1019, 2]]))

export const soldOutProducts = (world: World, productIds: number[]) => productIds.filter((id) => soldOut(world).has(id)).map((productId) => ({ productId, isSoldout: true, qty: soldOut(world).get(productId) }))

export const soldOutSkus = (world: World, skus: Fields[]) =>
  skus.filter(({ productId }) => soldOut(world).has(productId)).map(({ productId, skuId }) => ({ skuId, isSoldout: true, qty: soldOut(world).get(productId) }))

/** A sale takes of the rest. */
export function takeOfRest(world: World, line: Fields) {
  const { productId } = catalogue(world).sku(line.skuId ?? line.skuID)
  const left = soldOut(world).get(productId)
  if (left !== undefined) soldOut(world).set(productId, Math.max(0, left - Number(line.qty)))
}
