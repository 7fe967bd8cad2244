import { members } from '../memberSystem/people'
import { orders, type Order } from '../till/orders'
import { isMoney } from '../till/tills'
import type { Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { dayOf } from '../world/clock'
import type { Sale, SoldLine } from './sale'
import type { Branch } from '../world/branches'

export const cents = (value: unknown) => Math.round(Number(value) * 100)
const sum = (values: number[]) => values.reduce((total, value) => total + value, 0)

/** Splits an amount by the value of the lines, without losing a cent. */
function sharesOf(lines: Fields[], amount: number) {
  const lineValues = lines.map(({ payamount }) => cents(payamount))
  const totalValue = sum(lineValues)
  let [valueSoFar, sharedOut] = [0, 0]
  return lineValues.map((lineValue) => {
    valueSoFar += lineValue
    const share = totalValue ? Math.round((amount * valueSoFar) / totalValue) - sharedOut : 0
    sharedOut += share
    return share
  })
}

/** The amount of each line. Refunded coupons and points lower the returned lines, and used ones the sold lines. */
function linesOf(world: World, order: Order): SoldLine[] {
  const benefits = order.scPayList.filter((payment) => !isMoney(payment)).map(({ amount }) => cents(amount))
  const lines = order.detailList.filter(({ qty }) => Number(qty))
  const discounts = new Map<Fields, number>()
  // Where the total is rounded but the lines aren't, the difference is spread over the goods.
  const rounding = sum(lines.map(({ payamount }) => cents(payamount))) - cents(order.payamount)
  const rounded = lines.some(({ qty }) => Number(qty) > 0) ? 1 : -1
  for (const sign of [1, -1]) {
    const sameSignLines = lines.filter(({ qty }) => Math.sign(Number(qty)) === sign)
    const benefitAmount = sum(benefits.filter((amount) => Math.sign(amount) === sign))
    const shares = sharesOf(sameSignLines, benefitAmount + (sign === rounded ? rounding : 0))
    sameSignLines.forEach((line, index) => discounts.set(line, shares[index]))
  }
  return lines.map((line) => ({
    sku: catalogue(world).sku(line.skuId ?? line.skuID),
    qty: Number(line.qty),
    amount: cents(line.payamount) - discounts.get(line)!,
    clerkId: Number(line.employeeId) || Number(order.employeeID) || 0,
  }))
}

function saleOf(world: World, shop: Branch, order: Order): Sale {
  const lines = linesOf(world, order)
  const member = members(world).find(({ cardCode }) => cardCode === order.mbCardCode)
  return {
    shop,
    number: order.id,
    order,
    at: Date.parse(order.billDate),
    clerkId: lines[0]?.clerkId ?? 0,
    memberId: member?.id ?? 0,
    isNewMember: !!member?.registered && dayOf(member.registered.at) === dayOf(Date.parse(order.billDate)),
    isReturn: lines.every(({ qty }) => qty < 0),
    lines,
    methodId: 0,
  }
}

/** The sales of the tills by shop and day. Orders never change, so each is read once. */
const cacheOf = (world: World) => world.keep('tillSales', () => ({ count: 0, days: new Map<string, Sale[]>() }))

export function tillSales(world: World, shops: Branch[], shop: Branch, day: number): Sale[] {
  const cache = cacheOf(world)
  const allOrders = orders(world)
  for (; cache.count < allOrders.length; cache.count++) {
    const order = allOrders[cache.count]
    const owner = shops.find(({ id }) => id === order.shopID)
    if (!owner) continue
    const key = `${owner.id}/${dayOf(Date.parse(order.billDate))}`
    cache.days.set(key, [...(cache.days.get(key) ?? []), saleOf(world, owner, order)])
  }
  return cache.days.get(`${shop.id}/${day}`) ?? []
}
