import { ownsShop } from '../engine/own'
import { refuse, type Fields, type Request } from '../service'
import { organisationOf, withAllBelow } from '../world/organisations'
import { areas, bookBegins, branches, type Branch } from '../world/branches'
import { dateOf, dayAt, momentOf, startOf } from '../world/clock'
import type { Span } from './spans'

const ids = (input: Fields, ...names: string[]) =>
  names
    .flatMap((name) => (typeof input[name] === 'string' ? input[name].split(',') : [input[name] ?? []].flat()))
    .map(Number)
    .filter(Boolean)

/** Refuses organisations that don't exist, because an empty report would look as if nothing was sold. */
export function mustExist(companies: unknown) {
  if (!([companies ?? []].flat() as unknown[]).every(organisationOf)) refuse('您不能查看该组织')
}

/** The requested organisations with all below them; nothing if none is named. */
export function companiesAsked(input: Fields) {
  const companies = ids(input, 'ouId', 'ouIds', 'ouIdList')
  return companies.length
    ? withAllBelow(companies.flatMap((id) => organisationOf(id) ?? [])).map(({ id }) => id)
    : undefined
}

/** The requested shops that the user may see. 0 and empty lists don't filter. */
export function shopsAsked({ input, user, world }: Pick<Request, 'input' | 'user' | 'world'>): Branch[] {
  const shops = ids(input, 'shopId', 'shopIds')
  const customers = ids(input, 'customerSupplierId', 'customerId', 'customerIds')
  const below = companiesAsked(input)
  const provinces = ids(input, 'areaId', 'opAreaId', 'opAreaIds')
  return branches(world).filter(
    (shop) =>
      ownsShop(user, shop) &&
      (!shops.length || shops.includes(shop.id)) &&
      (!customers.length || customers.includes(shop.customerId || shop.customerSupplierId)) &&
      (!below || below.includes(shop.ouId)) &&
      (!provinces.length || [shop.areaId, shop.theatreId].some((id) => provinces.includes(id))),
  )
}

export const areaName = (areaId: number) => areas.find(({ id }) => id === areaId)?.name ?? ''

/**
 * The requested period, limited to what can be reported: from the book's first day to the end of next year, for which
 * there are targets. The last second counts completely, even if the end has no milliseconds.
 */
export function spanAsked(input: Fields, from = 'startTime', until = 'endTime'): Span {
  return {
    from: Math.max(momentOf(input[from]), startOf(bookBegins())),
    until: Math.min(
      Math.floor(momentOf(input[until]) / 1000) * 1000 + 999,
      startOf(dayAt(dateOf().year + 2, 1, 1)) - 1,
    ),
  }
}
