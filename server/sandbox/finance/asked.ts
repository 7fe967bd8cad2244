import { shopsAsked } from '../book/asked'
import type { Branch } from '../book/shops'
import { refuse, type Request } from '../service'
import type { Account } from '../world/people'

/** Finance is for those who find its function in their menus. */
export const mustFind = ({ without = [] }: Account, code: string) =>
  void (without.includes(code) && refuse('您没有查看权限'))

/** The one shop that a question names, if it is the user's to see. */
export function shopAsked({ user, world }: Pick<Request, 'user' | 'world'>, shopId: unknown): Branch {
  const id = Number([shopId].flat()[0])
  return (id && shopsAsked({ user, world, input: { shopId: id } })[0]) || refuse('您不能查看该店铺')
}
export const plain = <T>(value: T): T => JSON.parse(JSON.stringify(value ?? null))
