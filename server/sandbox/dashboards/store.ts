import { branches, type Branch } from '../world/branches'
import { clerkOf } from '../book/sale'
import { dayOf } from '../world/clock'
import { Dice } from '../book/dice'
import { earlier, yearBefore, type Span } from '../book/spans'
import { eachSale, sumsBy } from '../book/sums'
import { targetOf } from '../book/targets'
import { quotient, yuan } from '../book/views'
import { inWarehouse } from '../book/warehouse'
import { refuse, type Request } from '../service'
import { employees } from '../world/employees'
import type { World } from '../world'
import { grown, lastDays, percent, periods } from './figures'
import { coreCategory, tallyOf, type Tally } from './tally'

/** Whose figures are requested: a shop's, or a clerk's in the clerk's shops. */
interface Whose {
  id: number
  shops: Branch[]
  clerkId?: number
}
type Method = (whose: Whose, request: Request) => unknown

const shopsOfOu = (world: World, { ouId }: Branch) => branches(world).filter((shop) => shop.ouId === ouId)

/** Users get their own figures, even if the request names somebody else. */
export const ofClerk = (answer: Method) =>
  inWarehouse((request) => {
    const { user, world } = request
    return answer(
      {
        id: user.employeeId,
        clerkId: user.employeeId,
        shops: branches(world).filter(({ clerks }) => clerks.some(({ id }) => id === user.employeeId)),
      },
      request,
    )
  })

/** Managers get the figures of the shops that they manage. */
const managerType = 5
export const ofShop = (answer: Method) =>
  inWarehouse((request) => {
    const { user, world, input } = request
    const manages = employees(world).find(({ id }) => id === user.employeeId)
    const shop = branches(world).find(({ id }) => id === Number(input.ShopIds))
    if (!shop || !manages?.typeIds.includes(managerType) || !manages.shopIds.includes(shop.id))
      refuse('您不是该店铺的店长')
    return answer({ id: shop.id, shops: [shop] }, request)
  })

const soldBy = (world: World, { shops, clerkId }: Whose, span: Span) => tallyOf(world, { shops, clerkId, ...span })

/** What each clerk of some shops has sold. */
const byClerk = (world: World, shops: Branch[], span: Span) =>
  new Map(
    [...sumsBy(world, { shops, ...span }, (sale, line) => clerkOf(sale, line) || undefined)].map(([id, { amount }]) => [
      id,
      amount,
    ]),
  )
/** Past days don't change, so a year is added up once a day. */
const ranked = (world: World, shops: Branch[], span: Span) => {
  const known = world.keep('clerkRankings', () => new Map<string, Map<number, number>>())
  const key = [shops.length, shops[0]?.id, span.from, dayOf(span.until)].join('/')
  if (!known.has(key)) known.set(key, byClerk(world, shops, span))
  return known.get(key)!
}
const placeIn = (sums: Map<number, number>, clerkId: number) =>
  sums.has(clerkId) ? [...sums.values()].filter((amount) => amount > sums.get(clerkId)!).length + 1 : null

export const performance: Method = (whose, { world }) => {
  const { shops, clerkId } = whose
  const answer = {
    sale: {} as Record<string, unknown>,
    target: {} as Record<string, unknown>,
    commission: {} as Record<string, unknown>,
  }
  const [spans, last] = [periods(), lastDays()]
  for (const name of ['today', 'month', 'year'] as const) {
    const span = spans[name]
    const { amount, commission } = soldBy(world, whose, span)
    const aim = targetOf(world, shops, dayOf(span.from), last[name], { clerkId })
    Object.assign(answer.sale, { [`${name}Amount`]: yuan(amount) })
    Object.assign(answer.target, { [`${name}Target`]: yuan(aim), [`${name}Rate`]: percent(amount, aim) })
    Object.assign(answer.commission, { [`${name}Amount`]: yuan(commission) })
    if (clerkId) {
      const [inOu, inGroup] = [shops[0] ? shopsOfOu(world, shops[0]) : [], branches(world)].map((some) =>
        placeIn(ranked(world, some, span), clerkId),
      )
      Object.assign(answer.sale, { [`${name}OuRanking`]: inOu, [`${name}GroupRanking`]: inGroup })
      Object.assign(answer.commission, { [`${name}OuRanking`]: inOu })
    } else {
      const Name = name[0].toUpperCase() + name.slice(1)
      Object.assign(answer.sale, {
        [`yoy${Name}Amount`]: grown(amount, soldBy(world, whose, earlier(span, yearBefore)).amount),
      })
      Object.assign(answer.commission, { [`${name}Proportion`]: percent(commission, amount) })
    }
  }
  return answer
}

/** Rates that can't be calculated from sales are random, but always the same. */
const rate = (id: number, what: number) => Math.round(700 + new Dice(id, what).next() * 290) / 10
const membersOf = (id: number, tally: Tally) => ({
  saleVipNum: tally.buyers.size,
  newVipNum: tally.newMembers,
  vipYearSale: tally.buyers.size ? quotient(tally.memberAmount / 100, tally.buyers.size, 2) : null,
  vipSaleRatio: percent(tally.memberAmount, tally.amount),
  vipAccuracy: rate(id, 1),
  vipBinding: rate(id, 2),
  isActivate: rate(id, 3),
})

/** The best shops of an organisation, or the best clerks of the same shops, to compare with. */
export const memberData: Method = (whose, { world }) => {
  const { year } = periods()
  const own = membersOf(whose.id, soldBy(world, whose, year))
  const others: Whose[] = whose.clerkId
    ? whose.shops.flatMap(({ clerks }) => clerks).map(({ id }) => ({ id, clerkId: id, shops: whose.shops }))
    : shopsOfOu(world, whose.shops[0]).map((shop) => ({ id: shop.id, shops: [shop] }))
  const all = others.map((other) => membersOf(other.id, soldBy(world, other, year)))
  const best = (Object.keys(own) as (keyof typeof own)[]).map((field) => [
    `${field}First`,
    Math.max(...all.map((row) => row[field] ?? 0)),
  ])
  return [{ ...own, ...(all.length && Object.fromEntries(best)) }]
}

export const memberChance: Method = (whose, { world }) => {
  const { buyers, newMembers, coreNew } = soldBy(world, whose, periods().month)
  const part = (share: number) => Math.round(buyers.size * share)
  return {
    deposit: [{ milkTimeoutCount: part(0.05), milkTimeoutRate: buyers.size ? 5 : 0 }],
    tag: [
      {
        weekBirthday: part(0.02),
        monthBirthday: part(0.08),
        pregnantMom: part(0.04),
        deliveryPeriod: part(0.03),
        coreInvalid: newMembers - coreNew,
        coreNoBigBill: part(0.1),
      },
    ],
  }
}

export const infiltration =
  (compared: 'ouInfiltration' | 'ouInfiltrationFirst'): Method =>
  (whose, { world }) => {
    const { year } = periods()
    const parts = ({ byCategory, bills }: Tally) =>
      new Map([...byCategory].map(([name, count]) => [name, percent(count, bills)]))
    const own = parts(soldBy(world, whose, year))
    const ofOu = whose.shops[0] ? shopsOfOu(world, whose.shops[0]) : []
    const others =
      compared === 'ouInfiltration'
        ? [parts(tallyOf(world, { shops: ofOu, ...year }))]
        : ofOu.map((shop) => parts(tallyOf(world, { shops: [shop], ...year })))
    return [...own].map(([categoryName, part]) => ({
      categoryName,
      infiltration: part,
      [compared]: Math.max(...others.map((other) => other.get(categoryName) ?? 0)),
    }))
  }

export const milkInfo: Method = (whose, { world }) => {
  const rows = new Map<
    string,
    { productName: string; todayQty: number; monthQty: number; yearQty: number; newcustomerQty: number }
  >()
  const { today, month, year } = periods()
  eachSale(world, { shops: whose.shops, clerkId: whose.clerkId, ...year }, ({ at, lines, isNewMember }) => {
    for (const { sku, qty } of lines.filter((line) => line.sku.categoryId === coreCategory)) {
      const row = rows.get(sku.productName) ?? {
        productName: sku.productName,
        todayQty: 0,
        monthQty: 0,
        yearQty: 0,
        newcustomerQty: 0,
      }
      row.yearQty += qty
      if (at >= month.from) row.monthQty += qty
      if (at >= today.from) row.todayQty += qty
      if (isNewMember) row.newcustomerQty++
      rows.set(sku.productName, row)
    }
  })
  return { milk: [...rows.values()].sort((one, other) => other.yearQty - one.yearQty) }
}
