import { shopsAsked } from '../book/requestedShops'
import type { Branch } from '../world/branches'
import { refuse, type Request } from '../service'

/** The shop of a request, if the user may see it. */
export function shopAsked({ user, world }: Pick<Request, 'user' | 'world'>, shopId: unknown): Branch {
  const id = Number([shopId].flat()[0])
  return (id && shopsAsked({ user, world, input: { shopId: id } })[0]) || refuse('您不能查看该店铺')
}
export const plain = <T>(value: T): T => JSON.parse(JSON.stringify(value ?? null))
