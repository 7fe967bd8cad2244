import type { World } from '../world'
import { goods, type Sku } from '../world/goods'

/** Services, drinks and cakes are only sold in shops with a till. */
const lastSharedCategoryId = 5

/** Cheap goods sell more often. */
const rarityOf = ({ skuId, retailPrice }: Sku) => ((skuId * 37) % 101) + retailPrice / 15

/** The goods of all shops, the most popular first. */
export const range = (world: Pick<World, 'keep'>) =>
  world.keep('rangeOfGoods', () =>
    goods(world)
      .skus.filter(({ status, isCombine, categoryId }) => status && !isCombine && categoryId <= lastSharedCategoryId)
      .sort((one, other) => rarityOf(one) - rarityOf(other)),
  )

/** The wool coat is very popular, but was bought at a high price. */
export const famousCoatId = 1011

/** The cost of a piece, in cents. */
export const costOf = ({ retailPrice, productId }: Pick<Sku, 'retailPrice' | 'productId'>) =>
  Math.round(retailPrice * (productId === famousCoatId ? 96 : 34 + ((productId * 7) % 23)))

const seriesNames = [
  '',
  '经典系列',
  '假日系列',
  '都市系列',
  '户外系列',
  '轻运动系列',
  '家居系列',
  '联名系列',
  '节日系列',
]
/** Goods without a series have the number 0. */
export function seriesOf({ productId }: Pick<Sku, 'productId'>) {
  const seriesId = productId % seriesNames.length
  return { seriesId, seriesName: seriesNames[seriesId] }
}
