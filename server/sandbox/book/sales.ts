import type { World } from '../world'
import type { Sku } from '../world/goods'
import { firstBookDay, branches, type Branch } from '../world/branches'
import { dateOf, dayOf, hour, startOf } from '../world/clock'
import { Dice } from './dice'
import { range } from './goods'
import { tillSales } from './tillSales'
import type { Sale, SoldLine } from './sale'
import { paymentMethods } from '../till/tills'

const months = [1.2, 0.9, 0.95, 1, 1.05, 0.9, 0.85, 0.85, 1, 1.15, 1.25, 1.3]
const weekdays = [1.35, 0.85, 0.8, 0.85, 0.9, 1.05, 1.5]
/** Customers in each hour from ten o'clock on. */
const hours = [4, 6, 8, 7, 7, 6, 8, 9, 10, 12, 11, 6]
const opens = 10
const discounts = [100, 100, 100, 95, 90, 80]
const methods = ['现金', '支付宝', '支付宝', '微信', '微信', '微信', '银行卡', '会员储值'].map(
  (name) => paymentMethods.find(({ paymentName }) => paymentName === name)!.id,
)
/** One bill in this many has no clerk. */
const servedByNobody = 40

/** The expected number of bills on a day, from which targets are calculated too. */
export function expectedBills({ pace, trend, opened, closed }: Branch, day: number) {
  if (day < opened || day >= closed) return 0
  const { month, weekday } = dateOf(day)
  return pace * months[month - 1] * weekdays[weekday] * (1 + (trend * (day - firstBookDay())) / 365)
}
const billCount = (shop: Branch, day: number) =>
  Math.round(expectedBills(shop, day) * (0.7 + new Dice(shop.id, day).next() * 0.6))

/** The part of a day's customers that have come by the end of each hour. Each shop has one weak hour. */
const arrivals = [0, 1, 2].map((shift) => {
  const weights = hours.map((weight, index) => (index === 3 + shift ? weight / 3 : weight))
  const all = weights.reduce((sum, weight) => sum + weight)
  let come = 0
  return weights.map((weight) => (come += weight / all))
})

/** The time by which this part of the day's customers has come. */
function timeOf({ id }: Branch, day: number, part: number) {
  const partByHour = arrivals[id % arrivals.length]
  let index = 0
  while (partByHour[index] < part && index < partByHour.length - 1) index++
  const partBefore = partByHour[index - 1] ?? 0
  return (
    startOf(day) +
    Math.floor((opens + index + Math.min(0.999, (part - partBefore) / (partByHour[index] - partBefore))) * hour)
  )
}

function linesOf(goods: Sku[], shop: Branch, day: number, number: number) {
  const dice = new Dice(shop.id, day, number)
  const discount = discounts[dice.roll(discounts.length)]
  // Demand changes with the season and the province.
  const taste = dateOf(day).month * 2 + shop.areaId
  const lines: SoldLine[] = []
  const most = day < shop.slackSince ? 3 : 1
  for (let left = dice.oftenLittle(most); left >= 0; left--) {
    const sku = goods[(dice.oftenLittle(goods.length) + taste) % goods.length]
    const qty = dice.next() < 0.1 ? 2 : 1
    lines.push({ sku, qty, amount: Math.round(sku.retailPrice * discount) * qty })
  }
  return lines
}

/** New members of a day. They are the first buyers with a card. */
export const joined = (shop: Branch, day: number) =>
  expectedBills(shop, day) ? 1 + new Dice(shop.id, day, 7).roll(3) : 0
export const memberId = (shop: Branch, day: number, number: number) => (shop.id * 100_000 + day) * 10 + number

/** Two members of the tills, who come to the first shop every few days. */
const regulars = [
  { memberId: 1, every: 9 },
  { memberId: 2, every: 20 },
]
const regularOf = (shop: Branch, day: number, number: number) =>
  shop.id === 11 ? regulars.find(({ every }, place) => number === place && day % every === 0)?.memberId : undefined

/** The calculated sales of a shop's day. They depend only on shop and date. */
function calculateSales(goods: Sku[], shop: Branch, day: number): Sale[] {
  const count = billCount(shop, day)
  const dice = new Dice(shop.id, day, -2)
  let newcomers = joined(shop, day)
  const makeSale = (number: number, part: number, lines: SoldLine[]): Sale => {
    const isNewMember = newcomers > 0 && dice.next() < 0.08
    const hasCard = isNewMember || dice.next() < 0.35
    const clerkIndex = dice.oftenLittle(shop.clerks.length)
    const isLeft = day >= shop.slackSince && clerkIndex === shop.clerks.length - 1 && number % 8
    const clerkId = dice.roll(servedByNobody) ? shop.clerks[isLeft ? 0 : clerkIndex]?.id : 0
    return {
      shop,
      number,
      at: timeOf(shop, day, part),
      clerkId: clerkId ?? 0,
      memberId: isNewMember
        ? memberId(shop, day, newcomers--)
        : hasCard
          ? (regularOf(shop, day, number) ?? memberId(shop, day - 1 - dice.roll(400), 1))
          : 0,
      isNewMember,
      isReturn: lines[0].qty < 0,
      lines,
      methodId: methods[dice.roll(methods.length)],
    }
  }
  const sales: Sale[] = []
  for (let number = 0; number < count; number++)
    sales.push(makeSale(number, (number + dice.next()) / count, linesOf(goods, shop, day, number)))
  // A piece that was sold yesterday is returned.
  const billCountYesterday = billCount(shop, day - 1)
  if (count && billCountYesterday && dice.next() < 0.35) {
    const [{ sku, qty, amount }] = linesOf(goods, shop, day - 1, dice.roll(billCountYesterday))
    sales.push(makeSale(count, dice.next(), [{ sku, qty: -1, amount: -amount / qty }]))
  }
  return sales
}

/** The number of a bill: that of the till's order, or one made of shop, day and the bill's place in the day. */
export const billCodeOf = ({ shop, at, number, order }: Sale) =>
  order?.billCode ?? `XS${shop.id}${dayOf(at)}${String(number).padStart(3, '0')}`

/** The first day whose sales all come from the tills, in shops that have one. */
export const firstTillDay = (world: Pick<World, 'keep'>, daysAgo = 0) =>
  world.keep('tillsSince', () => dayOf(Date.now()) - daysAgo)

/** Sums over some days of a shop. Past days are added up once, and again if a till sends its offline sales late. */
export function cachedSumOfDays<Sum>(
  world: World,
  name: string,
  shop: Branch,
  [firstDay, lastDay]: [number, number],
  add: () => Sum,
): Sum {
  if (lastDay >= dayOf(Date.now())) return add()
  const cachedSums = world.keep(name, () => new Map<number, { count: number; sum: Sum }>())
  const key = firstDay * 1000 + shop.id
  let count = 0
  if (world.shops.some(({ id }) => id === shop.id))
    for (let day = firstDay; day <= lastDay; day++) count += tillSales(world, branches(world), shop, day).length
  let cacheEntry = cachedSums.get(key)
  if (cacheEntry?.count !== count) cachedSums.set(key, (cacheEntry = { count, sum: add() }))
  return cacheEntry.sum
}

/** All sales of a shop's day up to now, including those of its tills. */
export function salesOf(world: World, shop: Branch, day: number): Sale[] {
  const now = Date.now()
  const today = dayOf(now)
  if (day > today) return []
  const hasTill = world.shops.some(({ id }) => id === shop.id)
  const salesOfTills = hasTill ? tillSales(world, branches(world), shop, day) : []
  if (hasTill && day >= firstTillDay(world)) return salesOfTills
  const sales = calculateSales(range(world), shop, day)
  return [...(day === today ? sales.filter(({ at }) => at <= now) : sales), ...salesOfTills]
}
