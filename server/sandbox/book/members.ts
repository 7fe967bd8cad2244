import { members } from '../memberSystem/people'
import type { World } from '../world'
import { dayOf } from '../world/clock'
import { joined } from './sales'
import type { Branch } from '../world/branches'
import { elapsedDays, days, type Span } from './spans'
import { sumOf } from './sums'

/** The members that the tills of these shops have registered. */
export const registeredIn = (world: World, shops: Branch[], { from, until }: Span) =>
  members(world).filter(
    ({ registered }) =>
      registered && registered.at >= from && registered.at <= until && shops.some(({ id }) => id === registered.shopId),
  )

/**
 * New members, including those who bought nothing. For today the book knows only those who bought something, while the
 * tills know all of theirs.
 */
export function newMembers(world: World, shops: Branch[], span: Span) {
  const today = dayOf(Date.now())
  const daysSoFar = elapsedDays(span)
  const pastDays = daysSoFar.filter((day) => day < today)
  const ofToday = daysSoFar.includes(today)
    ? sumOf(world, { shops, ...days(today, today), only: ({ order }) => !order }).newMembers
    : 0
  return (
    registeredIn(world, shops, span).length +
    ofToday +
    shops.reduce((sum, shop) => sum + pastDays.reduce((own, day) => own + joined(shop, day), 0), 0)
  )
}
