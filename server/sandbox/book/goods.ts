import type { World } from '../world'
import { goods, type Sku } from '../world/goods'

/** Services, drinks and cakes are only sold where there is a till for them. */
const clothing = 5

/** Cheap goods sell more often. */
const wanted = ({ skuId, retailPrice }: Sku) => ((skuId * 37) % 101) + retailPrice / 15

/** What the shops sell, what is wanted most first. */
export const range = (world: Pick<World, 'keep'>) =>
  world.keep('rangeOfGoods', () =>
    goods(world).skus.filter(({ status, isCombine, categoryId }) => status && !isCombine && categoryId <= clothing).sort((one, other) => wanted(one) - wanted(other)),
  )

/** What a piece has cost, in cents. */
export const costOf = ({ retailPrice, productId }: Sku) => Math.round(retailPrice * (34 + ((productId * 7) % 23)))
