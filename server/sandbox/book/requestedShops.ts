import { ownsShop } from '../engine/ownership'
import { refuse, type Fields, type Request } from '../service'
import { organisationOf, withAllBelow } from '../world/organisations'
import { areas, firstBookDay, branches, type Branch } from '../world/branches'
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
  const shopIds = ids(input, 'shopId', 'shopIds')
  const customerIds = ids(input, 'customerSupplierId', 'customerId', 'customerIds')
  const companyIds = companiesAsked(input)
  const areaIds = ids(input, 'areaId', 'opAreaId', 'opAreaIds')
  return branches(world).filter(
    (shop) =>
      ownsShop(user, shop) &&
      (!shopIds.length || shopIds.includes(shop.id)) &&
      (!customerIds.length || customerIds.includes(shop.customerId || shop.customerSupplierId)) &&
      (!companyIds || companyIds.includes(shop.ouId)) &&
      (!areaIds.length || [shop.areaId, shop.theatreId].some((id) => areaIds.includes(id))),
  )
}

export const areaName = (areaId: number) => areas.find(({ id }) => id === areaId)?.name ?? ''

/**
 * The requested period, limited to what can be reported: from the book's first day to the end of next year, for which
 * there are targets. The last second counts completely, even if the end has no milliseconds.
 */
export function spanAsked(input: Fields, fromField = 'startTime', untilField = 'endTime'): Span {
  return {
    from: Math.max(momentOf(input[fromField]), startOf(firstBookDay())),
    until: Math.min(
      Math.floor(momentOf(input[untilField]) / 1000) * 1000 + 999,
      startOf(dayAt(dateOf().year + 2, 1, 1)) - 1,
    ),
  }
}
