import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'

/*
 * A product as its page has saved it, with all that only this page knows. Its SKUs are in the catalogue, where scans,
 * bills, the till and the devices find them.
 */

export type Saved = Record<string, unknown>
export const savedGoods = (world: Pick<World, 'keep'>) => world.keep('savedGoods', () => new Map<number, Saved>())

export const skusOf = (world: Pick<World, 'keep'>, productId: unknown) =>
  catalogue(world).skus.filter((sku) => sku.productId === Number(productId))
export const firstSkuOf = (world: World, productId: unknown) =>
  skusOf(world, productId)[0] ?? refuse('商品不存在或已被删除')

/** A table of the product's page, as it was saved. */
export const tableOf = (world: World, productId: unknown, name: string) =>
  savedGoods(world).get(Number(productId))?.[name] as Fields[] | undefined

/** The uploaded main picture of a product. */
export function mainPictureOf(world: Pick<World, 'keep'>, productId: number) {
  const rows = (savedGoods(world).get(productId)?.productPicture_ChildTable ?? []) as Fields[]
  const pictures = rows.flatMap(({ productPicture }) => (productPicture ?? []) as Fields[])
  return (pictures.find(({ isMain }) => isMain) ?? pictures[0])?.pictureUrl as string | undefined
}
