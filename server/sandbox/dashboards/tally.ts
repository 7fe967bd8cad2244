import { dateOf, dayOf, lastDate, startOf } from '../world/clock'
import { cachedSumOfDays, salesOf } from '../book/sales'
import { partsByClerk, type Sale } from '../book/sale'
import type { Branch } from '../world/branches'
import { eachSale, type Asked } from '../book/sums'
import { commissionOf } from '../guider/commissions'
import type { World } from '../world'

/** The chain measures its organisations by the core cans that they sell. Here these are coats. */
export const coreCategory = 3

/** The counts of the chain's dashboards, with money in cents. They can be added up from shop to group. */
export class Tally {
  amount = 0
  qty = 0
  coreQty = 0
  memberAmount = 0
  newMembers = 0
  coreNew = 0
  /** Of sales that name a clerk. */
  commission = 0
  /** The buyers, and the categories that they have bought. */
  readonly buyers = new Set<number>()
  readonly byCategory = new Map<string, number>()
  bills = 0

  add(sale: Sale) {
    const { lines, memberId, isNewMember, isReturn } = sale
    for (const part of partsByClerk(sale)) if (part.clerkId) this.commission += commissionOf(part)
    let hasCore = false
    const categories = new Set<string>()
    for (const { sku, qty, amount } of lines) {
      this.amount += amount
      this.qty += qty
      if (memberId) this.memberAmount += amount
      if (sku.categoryId === coreCategory) {
        this.coreQty += qty
        hasCore = true
      }
      categories.add(sku.categoryName)
    }
    if (isReturn) return
    this.bills++
    for (const name of categories) this.byCategory.set(name, (this.byCategory.get(name) ?? 0) + 1)
    if (memberId) this.buyers.add(memberId)
    if (isNewMember) {
      this.newMembers++
      if (hasCore) this.coreNew++
    }
  }

  plus(other: Tally) {
    for (const name of [
      'amount',
      'qty',
      'coreQty',
      'memberAmount',
      'newMembers',
      'coreNew',
      'commission',
      'bills',
    ] as const)
      this[name] += other[name]
    for (const buyer of other.buyers) this.buyers.add(buyer)
    for (const [name, count] of other.byCategory) this.byCategory.set(name, (this.byCategory.get(name) ?? 0) + count)
  }
}

const tallyOfDay = (world: World, shop: Branch, day: number) =>
  cachedSumOfDays(world, 'talliesOfDays', shop, [day, day], () => {
    const tally = new Tally()
    for (const sale of salesOf(world, shop, day)) tally.add(sale)
    return tally
  })

/** A year is added up from its months. */
const tallyOfMonth = (world: World, shop: Branch, firstDay: number, lastDay: number) =>
  cachedSumOfDays(world, 'talliesOfMonths', shop, [firstDay, lastDay], () => {
    const tally = new Tally()
    for (let day = firstDay; day <= lastDay; day++) tally.plus(tallyOfDay(world, shop, day))
    return tally
  })

export function tallyOf(world: World, { shops, from, until, only, clerkId }: Asked) {
  const tally = new Tally()
  const isNarrowed = !!only || !!clerkId
  for (const shop of new Set(shops)) {
    for (let day = dayOf(from); day <= dayOf(until); day++) {
      const { year, month, date } = dateOf(day)
      const monthEnd = day + lastDate(year, month) - 1
      if (
        !isNarrowed &&
        date === 1 &&
        startOf(day) >= from &&
        monthEnd < dayOf(until) &&
        monthEnd < dayOf(Date.now())
      ) {
        tally.plus(tallyOfMonth(world, shop, day, monthEnd))
        day = monthEnd
        continue
      }
      const isWhole = !isNarrowed && startOf(day) >= from && startOf(day + 1) - 1000 <= until
      if (isWhole) tally.plus(tallyOfDay(world, shop, day))
      else
        eachSale(
          world,
          {
            shops: [shop],
            from: Math.max(from, startOf(day)),
            until: Math.min(until, startOf(day + 1) - 1),
            only,
            clerkId,
          },
          (sale) => tally.add(sale),
        )
    }
  }
  return tally
}
