import type { World } from '../world'
import { dayOf, startOf } from '../world/clock'
import { costOf } from './goods'
import { cachedSumOfDays, salesOf } from './sales'
import { partsByClerk, type Sale, type SoldLine } from './sale'
import type { Branch } from '../world/branches'

/** Sums of sales, with amounts in cents. Rates and averages are calculated from them, so that they are right for any group. */
export class Sums {
  /** Without returned goods. */
  amount = 0
  qty = 0
  /** Without bills that only have returned goods. */
  bills = 0
  /** Bills with more than one piece. */
  severalBills = 0
  /** The value of the goods at list prices. */
  listAmount = 0
  cost = 0
  returnAmount = 0
  returnQty = 0
  returnBills = 0
  memberAmount = 0
  memberBills = 0
  newMemberAmount = 0
  newMembers = 0
  /** Visitors, including buyers. */
  visitors = 0
  private lastSale?: Sale
  /** Sold pieces of the last bill. */
  private lastSaleQty = 0

  /**
   * The lines of one bill must follow each other. If a clerk only has the returned goods of an exchange, it counts as a
   * return.
   */
  add(sale: Sale, { sku, qty, amount }: SoldLine) {
    this.amount += amount
    this.qty += qty
    this.listAmount += Math.round(sku.retailPrice * 100) * qty
    this.cost += costOf(sku) * qty
    if (qty < 0) {
      this.returnAmount -= amount
      this.returnQty -= qty
    }
    if (sale.memberId) this.memberAmount += amount
    if (sale.isNewMember) this.newMemberAmount += amount
    if (this.lastSale !== sale) {
      this.lastSale = sale
      this.lastSaleQty = 0
      this.returnBills++
    }
    if (qty <= 0) return
    if (!this.lastSaleQty) {
      this.returnBills--
      this.bills++
      this.visitors += 3 + ((sale.number * 5 + sale.shop.id) % 4)
      if (sale.memberId) this.memberBills++
      if (sale.isNewMember) this.newMembers++
    }
    if (this.lastSaleQty < 2 && this.lastSaleQty + qty > 1) this.severalBills++
    this.lastSaleQty += qty
  }

  plus(other: Sums) {
    for (const name of names) this[name] += other[name]
    return this
  }
}
const names = [
  'amount',
  'qty',
  'bills',
  'severalBills',
  'listAmount',
  'cost',
  'returnAmount',
  'returnQty',
  'returnBills',
  'memberAmount',
  'memberBills',
  'newMemberAmount',
  'newMembers',
  'visitors',
] as const

/** The sales of some shops in a period. */
export interface Asked {
  shops: Branch[]
  from: number
  until: number
  /** Filters the sales. */
  only?: (sale: Sale) => boolean
  /** Only sales of this clerk. */
  clerkId?: number
}

/** Calls `visit` for each bill, shop by shop and day by day. */
export function eachSale(world: World, { shops, from, until, only, clerkId }: Asked, visit: (sale: Sale) => void) {
  const partsToVisit = (sale: Sale) =>
    clerkId ? partsByClerk(sale).filter((part) => part.clerkId === clerkId) : [sale]
  const [first, last] = [dayOf(from), dayOf(until)]
  for (const shop of new Set(shops)) {
    for (let day = first; day <= last; day++) {
      for (const sale of salesOf(world, shop, day))
        if (sale.at >= from && sale.at <= until && (!only || only(sale))) partsToVisit(sale).forEach(visit)
    }
  }
}

/** Sums by key: an hour, a clerk, a brand … Lines without a key are left out. */
export function sumsBy<Key>(world: World, question: Asked, keyOf: (sale: Sale, line: SoldLine) => Key | undefined) {
  const sums = new Map<Key, Sums>()
  eachSale(world, question, (sale) => {
    for (const line of sale.lines) {
      const key = keyOf(sale, line)
      if (key === undefined) continue
      let keySums = sums.get(key)
      if (!keySums) sums.set(key, (keySums = new Sums()))
      keySums.add(sale, line)
    }
  })
  return sums
}

const sumOfDay = (world: World, shop: Branch, day: number) =>
  cachedSumOfDays(world, 'sumsOfDays', shop, [day, day], () => {
    const sums = new Sums()
    for (const sale of salesOf(world, shop, day)) for (const line of sale.lines) sums.add(sale, line)
    return sums
  })

/** The sum of all sales. */
export function sumOf(world: World, question: Asked): Sums {
  if (question.only || question.clerkId) return sumsBy(world, question, () => 0).get(0) ?? new Sums()
  const sums = new Sums()
  const [first, last] = [dayOf(question.from), dayOf(question.until)]
  for (const shop of new Set(question.shops)) {
    for (let day = first; day <= last; day++) {
      const isWhole = startOf(day) >= question.from && startOf(day + 1) - 1000 <= question.until
      sums.plus(
        isWhole
          ? sumOfDay(world, shop, day)
          : (sumsBy(
              world,
              {
                shops: [shop],
                from: Math.max(question.from, startOf(day)),
                until: Math.min(question.until, startOf(day + 1) - 1),
              },
              () => 0,
            ).get(0) ?? new Sums()),
      )
    }
  }
  return sums
}
