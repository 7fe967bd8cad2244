import { owns } from '../engine/ownership'
import { billsOf } from '../engine/bills'
import type { Request } from '../service'
import type { World } from '../world'
import { customers, type Customer } from '../world/customers'
import type { Sku } from '../world/goods'
import { order, saleReturn, gone } from '../wholesale/kinds'
import { salePrices } from '../wholesale/prices'
import { takenBy } from '../wholesale/progress'
import { catalogue } from '../world/catalogue'
import { companiesAsked } from './requestedShops'
import { dayOf, hour, startOf } from '../world/clock'
import { Dice } from './dice'
import { range } from './goods'
import { areas, firstBookDay, branches } from '../world/branches'
import type { Span } from './spans'

/** A line of an order in effect, without cancelled pieces. Amounts are in the retailer's currency, in cents. */
export interface OrderedLine {
  sku: Sku
  qty: number
  amount: number
  /** The parts of the amount that were paid in advance and later. The rest is still due. */
  down: number
  fullPayment: number
  /** Pieces that have left the warehouse, and how many of them were returned. */
  sent: number
  returned: number
}
export interface WholesaleOrder {
  billCode: string
  orderedAt: number
  /** The delivery date. */
  deliveryAt: number
  customer: Buyer
  lines: OrderedLine[]
}
/** A customer with the area where goods are bought, and the customer's first shop. */
export interface Buyer extends Pick<Customer, 'id' | 'contactName'> {
  areaId: number
  theatreId: number
  ouId: number
  shop?: { id: number; shopName: string }
}

/** The areas of customers without a shop. Other customers are in the area of their shops. */
const homes: Record<number, number> = { 521: 12, 526: 12, 524: 22 }
/** How often each customer orders. Customers that aren't listed have only orders that users have typed. */
const paces: Record<number, number> = {
  501: 0.3,
  502: 0.25,
  511: 0.2,
  512: 0.2,
  513: 0.2,
  525: 0.7,
  521: 0.1,
  524: 0.3,
  526: 0.35,
}
const day = 24 * hour

export const buyers = (world: World) =>
  customers(world).map(({ id, contactName }): Buyer => {
    const shop = branches(world).find(({ customerId, customerSupplierId }) => id === (customerId || customerSupplierId))
    const area = areas.find((one) => one.id === (homes[id] ?? shop?.areaId ?? 11))!
    return {
      id,
      contactName,
      areaId: area.id,
      theatreId: area.parentId,
      ouId: area.ouId,
      ...(shop && { shop: { id: shop.id, shopName: shop.shopName } }),
    }
  })

/** A calculated order, which depends only on customer and day. Older orders are paid and have arrived. */
function calculateOrders(world: World, customer: Buyer, onDay: number): WholesaleOrder[] {
  const dice = new Dice(customer.id, onDay, 3)
  if (dice.next() >= (paces[customer.id] ?? 0)) return []
  const orderedAt = startOf(onDay) + Math.floor((8 + dice.next() * 3) * hour)
  const age = dayOf(Date.now()) - onDay
  const paymentState = age > 45 ? 0 : dice.roll(3)
  const goods = range(world)
  const lines = Array.from({ length: 1 + dice.roll(3) }, (): OrderedLine => {
    const sku = goods[dice.oftenLittle(goods.length)]
    const qty = (2 + dice.roll(8)) * 5
    const amount = Math.round(salePrices(world, sku.skuId, 1).wholePrice * 100) * qty
    const sent = age > 20 || (age > 3 && dice.roll(3)) ? qty : age > 3 ? Math.floor(qty / 2) : 0
    return {
      sku,
      qty,
      amount,
      down: paymentState === 1 ? Math.round(amount * 0.3) : 0,
      fullPayment: paymentState ? 0 : amount,
      sent,
      returned: age > 10 && !dice.roll(9) ? Math.min(sent, 1 + dice.roll(4)) : 0,
    }
  }).filter(({ amount }) => amount)
  return lines.length
    ? [{ billCode: `XD${customer.id}${onDay}`, orderedAt, deliveryAt: orderedAt + 7 * day, customer, lines }]
    : []
}

/** The orders that users have typed, read from their bills. */
function fromBills(world: World): WholesaleOrder[] {
  const sentQtyOf = gone(world)
  const returnedQtyOf = takenBy(world, saleReturn, { inEffect: true })
  return billsOf(world, order)
    .filter(({ status }) => status === 4)
    .flatMap((bill) => {
      const customer = buyers(world).find(({ id }) => id === Number(bill.customerId))
      const lines = bill.lines.flatMap((line): OrderedLine[] => {
        const qty = line.qty - (Number(line.cancelQty) || 0)
        if (qty <= 0) return []
        const uncancelledShare = qty / line.qty
        const amount = Math.round(Number(line.taxSettlementAmount) * uncancelledShare * 100)
        const down = Math.min(
          amount,
          Math.round((Number(line.downPayment) || 0) * (Number(bill.exrateValue) || 1) * uncancelledShare * 100),
        )
        // Orders without payment terms are paid at once.
        const isPaid = !Number(bill.paymentTermId) && !down
        return [
          {
            sku: catalogue(world).sku(line.skuId),
            qty,
            amount,
            down,
            fullPayment: isPaid ? amount : 0,
            sent: Math.min(qty, sentQtyOf(bill.billCode, line.seq)),
            returned: returnedQtyOf(bill.billCode, line.seq),
          },
        ]
      })
      const orderedAt = Date.parse(String(bill.billDate || bill.createdTime))
      return customer && lines.length
        ? [
            {
              billCode: bill.billCode,
              orderedAt,
              deliveryAt: Date.parse(String(bill.deliveryDate)) || orderedAt + 7 * day,
              customer,
              lines,
            },
          ]
        : []
    })
}

/** Customers with demo orders have no calculated orders from the day `since` on. Orders that users type are added. */
const byHand = (world: World) =>
  world.keep('wholesaleByHand', () => ({
    since: dayOf(Date.now()) - 6,
    customers: new Set(billsOf(world, order).map(({ customerId }) => Number(customerId))),
  }))

/** The orders of some customers in a period, up to now. */
export function ordersIn(world: World, someCustomers: readonly Buyer[], { from, until }: Span): WholesaleOrder[] {
  const today = dayOf(Date.now())
  const { since, customers: withBills } = byHand(world)
  const customerIds = new Set(someCustomers.map(({ id }) => id))
  const orders = fromBills(world).filter(({ customer }) => customerIds.has(customer.id))
  for (const customer of someCustomers) {
    const lastDay = withBills.has(customer.id) ? since - 1 : today
    for (let onDay = Math.max(firstBookDay(), dayOf(from)); onDay <= Math.min(lastDay, dayOf(until)); onDay++)
      orders.push(...calculateOrders(world, customer, onDay))
  }
  return orders
    .filter(({ orderedAt }) => orderedAt >= from && orderedAt <= Math.min(until, Date.now()))
    .sort((one, other) => other.orderedAt - one.orderedAt)
}

const ids = (value: unknown) => [value ?? []].flat().map(Number).filter(Boolean)

/** The requested customers that the user may see. People in a shop see only the customer who runs it. */
export function buyersAsked({ input, user, world }: Pick<Request, 'input' | 'user' | 'world'>) {
  const companies = companiesAsked(input)
  const customerIds = [...ids(input.customerSupplierId), ...ids(input.customerId), ...ids(input.customerIds)]
  const shopIds = [input.shopId, input.shopIds].flatMap(ids)
  const runnerIds = branches(world).flatMap((shop) => (shopIds.includes(shop.id) ? shop.customerSupplierId : []))
  const places = [input.opareaId, input.adareaId].flatMap(ids)
  return buyers(world).filter(
    ({ id, ouId, areaId, theatreId }) =>
      owns({ user, world }, { customerId: id }) &&
      (!customerIds.length || customerIds.includes(id)) &&
      (!shopIds.length || runnerIds.includes(id)) &&
      (!companies || companies.includes(ouId)) &&
      places.every((place) => place === areaId || place === theatreId),
  )
}

/** Sums of ordered lines. The amount has three parts, and so have the pieces: kept, returned and not yet sent. */
export class Ordered {
  qty = 0
  amount = 0
  down = 0
  fullPayment = 0
  sentQty = 0
  sentAmount = 0
  returnedQty = 0
  returnedAmount = 0

  add({ qty, amount, down, fullPayment, sent, returned }: OrderedLine) {
    this.qty += qty
    this.amount += amount
    this.down += down
    this.fullPayment += fullPayment
    this.sentQty += sent
    this.sentAmount += Math.round((amount * sent) / qty)
    this.returnedQty += returned
    this.returnedAmount += Math.round((amount * returned) / qty)
    return this
  }
  get open() {
    return this.amount - this.down - this.fullPayment
  }
}
export const sumOfLines = (lines: readonly OrderedLine[]) => lines.reduce((sum, line) => sum.add(line), new Ordered())
