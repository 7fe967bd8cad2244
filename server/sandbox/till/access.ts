import type { Access, Asking, Fields } from '../service'
import { counters } from './tills'

/** The shops that a record names, directly or by their counters. */
function shopsOf({ world }: Asking, { shopId, shopID = shopId, counterId, counterID = counterId, counterIds }: Fields) {
  const named = [counterID ?? [], counterIds ?? []].flat().map(Number)
  const behind = counters(world).flatMap((counter) => (named.includes(counter.id) ? counter.shopID : []))
  return [shopID ?? [], behind].flat().filter(Number)
}

/**
 * Tills, members and their money belong to the chain. A request that names a shop, or a record of one, is for those who
 * own the shop's records (`ownsShop`): its people, the customer who runs it, and the head office.
 */
export const atTill = (recordsOf: (request: Asking) => unknown = () => undefined): Access => ({
  menus: ['MPOS'],
  record(request) {
    const named = [recordsOf(request) ?? [], request.input].flat() as Fields[]
    const shops = named.flatMap((record) => shopsOf(request, record))
    return shops.length ? shops.map((shopId: unknown) => ({ shopId })) : { isChains: true }
  },
})
