// Answers 销售总览 and 批销销售.
import { paged, type Request } from '../service'
import { goods } from '../world/goods'
import { areaName, shopsAsked, spanAsked } from './asked'
import { dateOf, dayOf } from '../world/clock'
import { daysGone, days } from './spans'
import { sumOf } from './sums'
import { quotient, yuan } from './views'
import {
  buyersAsked,
  Ordered,
  ordersIn,
  sumOfLines,
  type Buyer,
  type OrderedLine,
  type WholesaleOrder,
} from './wholesale'

const spanOf = ({ input }: Request) => spanAsked(input, 'dateTimeStart', 'dateTimeEnd')

/** The requested orders, with only the lines of the requested class of goods. */
function asked(request: Request): WholesaleOrder[] {
  const classId = Number(request.input.classId) || 0
  return ordersIn(request.world, buyersAsked(request), spanOf(request)).flatMap((order) => {
    const lines = classId ? order.lines.filter(({ sku }) => sku.categoryId === classId) : order.lines
    return lines.length ? [{ ...order, lines }] : []
  })
}
export const wholesaleAsked = (request: Request) => sumOfLines(asked(request).flatMap(({ lines }) => lines))

const classesOf = ({ world }: Request) =>
  new Map(goods(world).skus.map(({ categoryId, categoryName }) => [categoryId, categoryName]))
export const classes = (request: Request) => {
  const sold = new Set(
    ordersIn(request.world, buyersAsked(request), { from: 0, until: Date.now() }).flatMap(({ lines }) =>
      lines.map(({ sku }) => sku.categoryId),
    ),
  )
  return [...classesOf(request)]
    .filter(([classId]) => sold.has(classId))
    .map(([classId, className]) => ({ classId, className }))
}

/** Ordered and paid amounts by class of goods. */
export function wholesaleByClass(request: Request) {
  const lines = asked(request).flatMap((order) => order.lines)
  return [...classesOf(request)].flatMap(([classId, className]) => {
    const own = lines.filter(({ sku }) => sku.categoryId === classId)
    const { amount, down, full } = sumOfLines(own)
    return own.length ? [{ className, payamount1: yuan(amount), payamount2: yuan(down + full) }] : []
  })
}

const having = (orders: WholesaleOrder[], has: (line: OrderedLine) => number | boolean) =>
  orders.filter(({ lines }) => lines.some((line) => has(line))).length

export function wholesaleDetails(request: Request) {
  const orders = asked(request)
  const sums = sumOfLines(orders.flatMap(({ lines }) => lines))
  const part = (amount: number) => quotient(amount * 100, sums.amount, 2)
  const toSend = sums.amount - sums.sentAmount
  const [returnProportion, undeliveredProportion] = [part(sums.returnedAmount), part(toSend)]
  return {
    billCount: orders.length,
    payamount: yuan(sums.amount),
    qty: sums.qty,
    salesProportion: sums.amount ? 100 : 0,
    paidQty: having(orders, ({ down, full }) => down + full),
    paidAmount: yuan(sums.down + sums.full),
    returnQty: having(orders, ({ returned }) => returned),
    returnAmount: yuan(sums.returnedAmount),
    deliveryQty: having(orders, ({ sent }) => sent),
    deliveryAmount: yuan(sums.sentAmount),
    undeliveredQty: having(orders, ({ sent, qty }) => sent < qty),
    undeliveredAmount: yuan(toSend),
    returnProportion,
    undeliveredProportion,
    deliveryProportion: sums.amount ? Math.round((100 - returnProportion - undeliveredProportion) * 100) / 100 : 0,
  }
}

/** Ranks by orders, by paid orders, or by returns. */
const contents: Record<number, { has: (line: OrderedLine) => boolean; by: (sums: Ordered) => number }> = {
  1: { has: () => true, by: ({ amount }) => amount },
  2: { has: ({ down, full }) => down + full > 0, by: ({ down, full }) => down + full },
  3: { has: ({ returned }) => returned > 0, by: ({ returnedAmount }) => returnedAmount },
}
const levels = {
  theatre: {
    keyOf: ({ theatreId }: Buyer) => theatreId,
    named: (opAreaId: number) => ({ opAreaId, opAreaName: areaName(opAreaId) }),
  },
  province: {
    keyOf: ({ areaId }: Buyer) => areaId,
    named: (adAreaId: number) => ({ adAreaId, adAreaName: areaName(adAreaId) }),
  },
  // A customer is shown by the first of the customer's shops. Without a shop there is no page to open.
  customer: {
    keyOf: ({ id }: Buyer) => id,
    named: (_id: number, { contactName, shop }: Buyer) => ({ shopId: shop?.id ?? 0, shopName: contactName }),
  },
}
export const wholesaleRanking = (level: keyof typeof levels) => (request: Request) => {
  const { has, by } = contents[Number(request.input.contentType)] ?? contents[1]
  const { keyOf, named } = levels[level]
  const groups = new Map<number, { buyer: Buyer; sums: Ordered }>()
  for (const { customer: buyer, lines } of asked(request)) {
    const own = groups.get(keyOf(buyer)) ?? { buyer, sums: new Ordered() }
    const meant = lines.filter(has)
    for (const line of meant) own.sums.add(line)
    if (meant.length) groups.set(keyOf(buyer), own)
  }
  const rows = [...groups]
    .sort(([, one], [, other]) => by(other.sums) - by(one.sums))
    .map(([key, { buyer, sums }]) => ({
      ...named(key, buyer),
      payment: yuan(sums.open),
      surplus_payment: yuan(sums.open),
      down_payment: yuan(sums.down),
      full_payment: yuan(sums.full),
      return_qty: sums.returnedQty,
      return_amount: yuan(sums.returnedAmount),
    }))
  return paged(rows, request.input)
}

/** Retail and wholesale together, by parts and by days. A negative part has a share of 0. */
export function grossSales(request: Request) {
  const span = spanOf(request)
  const shops = shopsAsked(request)
  const retail = (isOnline: boolean) =>
    sumOf(request.world, { shops: shops.filter((shop) => shop.isOnline === isOnline), ...span }).amount
  const [offline, online, wholesale] = [retail(false), retail(true), wholesaleAsked(request).amount]
  const shares = (...parts: [string, number][]) => {
    const whole = parts.reduce((sum, [, amount]) => sum + Math.max(0, amount), 0)
    return parts.map(([fxName, amount]) => ({ fxName, fxScore: quotient(Math.max(0, amount) * 100, whole, 2) }))
  }
  const all = daysGone(span).reverse()
  const orders = asked(request)
  return {
    totalAmount: yuan(offline + online + wholesale),
    posAmount: yuan(offline + online),
    moreAmount: yuan(wholesale),
    saleFxList: [
      ...shares(['批销', wholesale], ['零售', offline + online]),
      ...shares(['线下', offline], ['线上', online]),
    ],
    days: all.map((day) => `${dateOf(day).month}/${dateOf(day).date}`),
    data: [
      {
        qsName: '新零售',
        qsAmounts: all.map((day) => yuan(sumOf(request.world, { shops, ...days(day, day) }).amount)),
      },
      {
        qsName: '批销',
        qsAmounts: all.map((day) =>
          yuan(sumOfLines(orders.filter(({ at }) => dayOf(at) === day).flatMap(({ lines }) => lines)).amount),
        ),
      },
    ],
  }
}
