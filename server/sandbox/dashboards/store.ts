import { branches, type Branch } from '../world/branches'
import { clerkOf } from '../book/sale'
import { dayOf } from '../world/clock'
import { Dice } from '../book/dice'
import { earlier, yearBefore, type Span } from '../book/spans'
import { eachSale, sumsBy } from '../book/sums'
import { targetOf } from '../book/targets'
import { quotient, yuan } from '../book/ratios'
import { inDataEnvelope } from '../book/dataWarehouse'
import { refuse, type Request } from '../service'
import { employees } from '../world/employees'
import type { World } from '../world'
import { grown, periodEnds, percent, periods } from './figures'
import { coreCategory, tallyOf, type Tally } from './tally'

/** Whose figures are requested: a shop's, or a clerk's in the clerk's shops. */
interface Whose {
  id: number
  shops: Branch[]
  clerkId?: number
}
type Method = (seller: Whose, request: Request) => unknown

const shopsOfOu = (world: World, { ouId }: Branch) => branches(world).filter((shop) => shop.ouId === ouId)

/** Users get their own figures, even if the request names somebody else. */
export const ofClerk = (answer: Method) =>
  inDataEnvelope((request) => {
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
  inDataEnvelope((request) => {
    const { user, world, input } = request
    const employee = employees(world).find(({ id }) => id === user.employeeId)
    const shop = branches(world).find(({ id }) => id === Number(input.ShopIds))
    if (!shop || !employee?.typeIds.includes(managerType) || !employee.shopIds.includes(shop.id))
      refuse('您不是该店铺的店长')
    return answer({ id: shop.id, shops: [shop] }, request)
  })

const soldBy = (world: World, { shops, clerkId }: Whose, span: Span) => tallyOf(world, { shops, clerkId, ...span })

/** What each clerk of some shops has sold. */
const addUpByClerk = (world: World, shops: Branch[], span: Span) =>
  new Map(
    [...sumsBy(world, { shops, ...span }, (sale, line) => clerkOf(sale, line) || undefined)].map(([id, { amount }]) => [
      id,
      amount,
    ]),
  )
/** Past days don't change, so a year is added up once a day. */
const amountsByClerk = (world: World, shops: Branch[], span: Span) => {
  const cachedAmounts = world.keep('clerkRankings', () => new Map<string, Map<number, number>>())
  const key = [shops.length, shops[0]?.id, span.from, dayOf(span.until)].join('/')
  if (!cachedAmounts.has(key)) cachedAmounts.set(key, addUpByClerk(world, shops, span))
  return cachedAmounts.get(key)!
}
const placeIn = (sums: Map<number, number>, clerkId: number) =>
  sums.has(clerkId) ? [...sums.values()].filter((amount) => amount > sums.get(clerkId)!).length + 1 : null

export const performance: Method = (seller, { world }) => {
  const { shops, clerkId } = seller
  const answer = {
    sale: {} as Record<string, unknown>,
    target: {} as Record<string, unknown>,
    commission: {} as Record<string, unknown>,
  }
  const [spans, endDays] = [periods(), periodEnds()]
  for (const name of ['today', 'month', 'year'] as const) {
    const span = spans[name]
    const { amount, commission } = soldBy(world, seller, span)
    const aim = targetOf(world, shops, dayOf(span.from), endDays[name], { clerkId })
    Object.assign(answer.sale, { [`${name}Amount`]: yuan(amount) })
    Object.assign(answer.target, { [`${name}Target`]: yuan(aim), [`${name}Rate`]: percent(amount, aim) })
    Object.assign(answer.commission, { [`${name}Amount`]: yuan(commission) })
    if (clerkId) {
      const [inOu, inGroup] = [shops[0] ? shopsOfOu(world, shops[0]) : [], branches(world)].map((some) =>
        placeIn(amountsByClerk(world, some, span), clerkId),
      )
      Object.assign(answer.sale, { [`${name}OuRanking`]: inOu, [`${name}GroupRanking`]: inGroup })
      Object.assign(answer.commission, { [`${name}OuRanking`]: inOu })
    } else {
      const Name = name[0].toUpperCase() + name.slice(1)
      Object.assign(answer.sale, {
        [`yoy${Name}Amount`]: grown(amount, soldBy(world, seller, earlier(span, yearBefore)).amount),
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
export const memberData: Method = (seller, { world }) => {
  const { year } = periods()
  const ownFigures = membersOf(seller.id, soldBy(world, seller, year))
  const comparedSellers: Whose[] = seller.clerkId
    ? seller.shops.flatMap(({ clerks }) => clerks).map(({ id }) => ({ id, clerkId: id, shops: seller.shops }))
    : shopsOfOu(world, seller.shops[0]).map((shop) => ({ id: shop.id, shops: [shop] }))
  const comparedFigures = comparedSellers.map((other) => membersOf(other.id, soldBy(world, other, year)))
  const best = (Object.keys(ownFigures) as (keyof typeof ownFigures)[]).map((field) => [
    `${field}First`,
    Math.max(...comparedFigures.map((row) => row[field] ?? 0)),
  ])
  return [{ ...ownFigures, ...(comparedFigures.length && Object.fromEntries(best)) }]
}

export const memberChance: Method = (seller, { world }) => {
  const { buyers, newMembers, coreNew } = soldBy(world, seller, periods().month)
  const shareOfBuyers = (share: number) => Math.round(buyers.size * share)
  return {
    deposit: [{ milkTimeoutCount: shareOfBuyers(0.05), milkTimeoutRate: buyers.size ? 5 : 0 }],
    tag: [
      {
        weekBirthday: shareOfBuyers(0.02),
        monthBirthday: shareOfBuyers(0.08),
        pregnantMom: shareOfBuyers(0.04),
        deliveryPeriod: shareOfBuyers(0.03),
        coreInvalid: newMembers - coreNew,
        coreNoBigBill: shareOfBuyers(0.1),
      },
    ],
  }
}

export const infiltration =
  (compared: 'ouInfiltration' | 'ouInfiltrationFirst'): Method =>
  (seller, { world }) => {
    const { year } = periods()
    const penetrationOf = ({ byCategory, bills }: Tally) =>
      new Map([...byCategory].map(([name, count]) => [name, percent(count, bills)]))
    const ownPenetration = penetrationOf(soldBy(world, seller, year))
    const ouShops = seller.shops[0] ? shopsOfOu(world, seller.shops[0]) : []
    const comparedPenetrations =
      compared === 'ouInfiltration'
        ? [penetrationOf(tallyOf(world, { shops: ouShops, ...year }))]
        : ouShops.map((shop) => penetrationOf(tallyOf(world, { shops: [shop], ...year })))
    return [...ownPenetration].map(([categoryName, part]) => ({
      categoryName,
      infiltration: part,
      [compared]: Math.max(...comparedPenetrations.map((other) => other.get(categoryName) ?? 0)),
    }))
  }

export const milkInfo: Method = (seller, { world }) => {
  const rows = new Map<
    string,
    { productName: string; todayQty: number; monthQty: number; yearQty: number; newcustomerQty: number }
  >()
  const { today, month, year } = periods()
  eachSale(world, { shops: seller.shops, clerkId: seller.clerkId, ...year }, ({ at, lines, isNewMember }) => {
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
