import type { World } from '../world'
import { dateOf, dayAt, lastDate } from './clock'
import { expectedBills } from './sales'
import type { Branch } from './shops'

/** What a bill usually comes to, and a little more, in cents. */
const hopedFor = 50_000
const thousand = 100_000

const usual = (shop: Branch, year: number, month: number) => {
  let bills = 0
  for (let date = 1; date <= lastDate(year, month); date++) bills += expectedBills(shop, dayAt(year, month, date))
  return Math.round((bills * hopedFor) / thousand) * thousand
}

/** What each shop should sell in a month, in cents: the one table of targets. */
const targets = (world: Pick<World, 'keep'>) => world.keep('monthlyTargets', () => new Map<string, number>())

export function monthlyTarget(world: Pick<World, 'keep'>, shop: Branch, year: number, month: number) {
  const key = [shop.id, year, month].join('/')
  const known = targets(world).get(key) ?? usual(shop, year, month)
  targets(world).set(key, known)
  return known
}

/** A period's target is the sum of its days, and all days of a month are its target to the cent. */
export function targetOf(world: Pick<World, 'keep'>, shops: Iterable<Branch>, first: number, last: number) {
  let sum = 0
  for (const shop of new Set(shops)) {
    for (let day = first; day <= last; day++) {
      const { year, month, date } = dateOf(day)
      const target = monthlyTarget(world, shop, year, month)
      const days = lastDate(year, month)
      sum += Math.round((target * date) / days) - Math.round((target * (date - 1)) / days)
    }
  }
  return sum
}
