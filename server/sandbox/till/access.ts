import type { Access, Asking, Fields } from '../service'

/**
 * Tills, members and their money are the chain's own. A request that names a shop, or a record of one, is for the people
 * of this shop.
 */
export const atTill = (recordsOf: (request: Asking) => unknown = () => undefined): Access => ({
  menus: ['MPOS'],
  record(request) {
    const found = [recordsOf(request) ?? []].flat() as Fields[]
    const shops = (found.length ? found : [request.input])
      .flatMap((record) => record.shopId ?? record.shopID ?? [])
      .filter(Number)
    return shops.length ? shops.map((shopId: unknown) => ({ shopId })) : { isChains: true }
  },
})
