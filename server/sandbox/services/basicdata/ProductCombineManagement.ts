import { service } from '../../service'
import { atTill } from '../../till/access'
import { partsOfSet } from '../../till/partsOfSet'
import { catalogue } from '../../world/catalogue'

export default service(atTill(), {
  /** The parts of sets, each with its share of the price. */
  GetCombineItemsBySkuIds({ body, world }) {
    const rows = (body as number[]).map((skuId) => [skuId, partsOfSet(world, catalogue(world).sku(skuId))] as const)
    return Object.fromEntries(
      rows
        .filter(([, parts]) => parts.length)
        .map(([id, parts]) => {
          const all = parts.reduce((sum, { retailPrice }) => sum + retailPrice, 0)
          return [id, parts.map(({ skuId, retailPrice }) => ({ skuId, retailPrice, ratio: retailPrice / all, qty: 1 }))]
        }),
    )
  },
})
