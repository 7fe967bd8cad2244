import type { World } from '../world'
import { dayOf } from './clock'
import { joined } from './sales'
import type { Branch } from './shops'
import { daysGone, days, type Span } from './spans'
import { sumOf } from './sums'

/** Who has become a member, whether he bought or not. Of today only buyers are known. */
export function newMembers(world: World, shops: Branch[], span: Span) {
  const today = dayOf(Date.now())
  const all = daysGone(span)
  const past = all.filter((day) => day < today)
  const ofToday = all.includes(today) ? sumOf(world, { shops, ...days(today, today) }).newMembers : 0
  return ofToday + shops.reduce((sum, shop) => sum + past.reduce((own, day) => own + joined(shop, day), 0), 0)
}
