// Answers 店铺实收.
import { services } from '../memberSystem/recharges'
import { paged, type Fields, type Request } from '../service'
import { kindName } from '../till/takings'
import { paymentMethods } from '../till/tills'
import type { World } from '../world'
import { areaName, shopsAsked, spanAsked } from './requestedShops'
import { companyName } from '../world/organisations'
import { dayOf, startOf } from '../world/clock'
import { Dice } from './dice'
import { paymentsOf } from './payments'
import { expectedBills, firstTillDay } from './sales'
import type { Branch } from '../world/branches'
import { elapsedDays } from './spans'
import { eachSale, type Asked } from './sums'
import { cents } from './tillSales'
import { yuan } from './ratios'

/** Payments with stored value and cards. Their money came in earlier, when the value or card was sold. */
const paidBefore = [4, 11, 15]
const cash = 0

interface Taken {
  /** 1 for goods, 2 for stored value, 3 for gift cards. */
  type: 1 | 2 | 3
  payTypeId: number
  amount: number
}

/** What a shop of the book has taken for services on a day, calculated from shop and date. */
function calculateTakings(shop: Branch, day: number): Taken[] {
  if (!expectedBills(shop, day)) return []
  const dice = new Dice(shop.id, day, 11)
  const topUps = Array.from({ length: dice.roll(3) }, (): Taken => ({
    type: 2,
    payTypeId: [0, 2, 3][dice.roll(3)],
    amount: [20_000, 30_000, 50_000, 100_000][dice.roll(4)],
  }))
  return dice.next() < 0.2 ? [...topUps, { type: 3, payTypeId: 3, amount: 20_000 }] : topUps
}

/** What the tills took for services, for the days on which the tills write the book. */
const takingsOfTills = (world: World, shop: Branch, day: number): Taken[] =>
  services(world)
    .filter(({ channelId, rechargeTime }) => channelId === shop.id && dayOf(Date.parse(rechargeTime)) === day)
    .flatMap(({ payments, billTypeId, billNo }) =>
      (payments as Fields[]).map(({ paymentId, payAmount }): Taken => ({
        type: billNo ? 2 : 3,
        payTypeId: paymentMethods.find(({ id }) => id === Number(paymentId))?.payTypeid ?? cash,
        amount: cents(payAmount) * (billTypeId === 2 ? 1 : -1),
      })),
    )

/** Calls `visit` for each payment of a period, shop by shop. */
function eachReceipt(world: World, question: Asked, visit: (shop: Branch, taken: Taken) => void) {
  eachSale(world, question, (sale) =>
    paymentsOf(sale).forEach(([payTypeId, amount]) => visit(sale.shop, { type: 1, payTypeId, amount })),
  )
  for (const shop of question.shops) {
    const isTill = (day: number) => world.shops.some(({ id }) => id === shop.id) && day >= firstTillDay(world)
    // The calculated payments of the book are dated at noon.
    const days = elapsedDays(question).filter((day) => isTill(day) || startOf(day) + 43_200_000 <= Date.now())
    for (const day of days)
      for (const taken of isTill(day) ? takingsOfTills(world, shop, day) : calculateTakings(shop, day))
        visit(shop, taken)
  }
}

/** Only money that comes in counts, not payments with stored value. */
const receivedAmount = ({ type, payTypeId, amount }: Taken) =>
  type === 1 && paidBefore.includes(payTypeId) ? 0 : amount

const questionOf = (request: Request): Asked => ({ shops: shopsAsked(request), ...spanAsked(request.input) })

function rowsOf(request: Request) {
  const type = Number(request.input.type)
  const keyOf = (shop: Branch) => (type === 3 ? shop.id : type === 2 ? shop.areaId : shop.ouId)
  const sums = new Map<number, { shop: Branch; amount: number }>()
  eachReceipt(request.world, questionOf(request), (shop, taken) => {
    const row = sums.get(keyOf(shop)) ?? { shop, amount: 0 }
    row.amount += receivedAmount(taken)
    sums.set(keyOf(shop), row)
  })
  return [...sums.values()]
    .sort((one, other) => other.amount - one.amount)
    .map(({ shop, amount }) => ({
      ouId: type === 2 ? 3 : shop.ouId,
      ouName: companyName(type === 2 ? 3 : shop.ouId),
      ...(type === 2 && { opAreaId: shop.areaId, opAreaName: areaName(shop.areaId) }),
      ...(type === 3 && { shopId: shop.id, shopName: shop.shopName }),
      amount: yuan(amount),
    }))
}

export const receiptRows = (request: Request) => paged(rowsOf(request), request.input)

export function receiptTotal(request: Request) {
  let sum = 0
  eachReceipt(request.world, questionOf(request), (_shop, taken) => (sum += receivedAmount(taken)))
  return yuan(sum)
}

/** The kinds of payment, by what was paid. */
export function receiptKinds(request: Request) {
  const sums = new Map<string, Taken>()
  eachReceipt(request.world, questionOf(request), (_shop, { type, payTypeId, amount }) => {
    const key = `${type}/${kindName(payTypeId)}`
    sums.set(key, { type, payTypeId, amount: amount + (sums.get(key)?.amount ?? 0) })
  })
  return [1, 2, 3].map((type) => ({
    type,
    payTypeList: [...sums.values()]
      .filter((taken) => taken.type === type)
      .sort((one, other) => other.amount - one.amount)
      .map(({ payTypeId, amount }) => ({ payTypeName: kindName(payTypeId), amount: yuan(amount) })),
  }))
}
