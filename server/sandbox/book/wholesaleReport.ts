// Answers 销售总览 and 批销销售.
import { paged, type Request } from '../service'
import { goods } from '../world/goods'
import { areaName, shopsAsked, spanAsked } from './requestedShops'
import { dateOf, dayOf } from '../world/clock'
import { elapsedDays, days } from './spans'
import { sumOf } from './sums'
import { quotient, yuan } from './ratios'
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
function ordersAsked(request: Request): WholesaleOrder[] {
  const classId = Number(request.input.classId) || 0
  return ordersIn(request.world, buyersAsked(request), spanOf(request)).flatMap((order) => {
    const lines = classId ? order.lines.filter(({ sku }) => sku.categoryId === classId) : order.lines
    return lines.length ? [{ ...order, lines }] : []
  })
}
export const wholesaleTotal = (request: Request) => sumOfLines(ordersAsked(request).flatMap(({ lines }) => lines))

const classesOf = ({ world }: Request) =>
  new Map(goods(world).skus.map(({ categoryId, categoryName }) => [categoryId, categoryName]))
export const classes = (request: Request) => {
  const soldClassIds = new Set(
    ordersIn(request.world, buyersAsked(request), { from: 0, until: Date.now() }).flatMap(({ lines }) =>
      lines.map(({ sku }) => sku.categoryId),
    ),
  )
  return [...classesOf(request)]
    .filter(([classId]) => soldClassIds.has(classId))
    .map(([classId, className]) => ({ classId, className }))
}

/** Ordered and paid amounts by class of goods. */
export function wholesaleByClass(request: Request) {
  const lines = ordersAsked(request).flatMap((order) => order.lines)
  return [...classesOf(request)].flatMap(([classId, className]) => {
    const classLines = lines.filter(({ sku }) => sku.categoryId === classId)
    const { amount, down, fullPayment } = sumOfLines(classLines)
    return classLines.length ? [{ className, payamount1: yuan(amount), payamount2: yuan(down + fullPayment) }] : []
  })
}

const countOrders = (orders: WholesaleOrder[], has: (line: OrderedLine) => number | boolean) =>
  orders.filter(({ lines }) => lines.some((line) => has(line))).length

export function wholesaleDetails(request: Request) {
  const orders = ordersAsked(request)
  const sums = sumOfLines(orders.flatMap(({ lines }) => lines))
  const percentOfSales = (amount: number) => quotient(amount * 100, sums.amount, 2)
  const amountToSend = sums.amount - sums.sentAmount
  const [returnProportion, undeliveredProportion] = [percentOfSales(sums.returnedAmount), percentOfSales(amountToSend)]
  return {
    billCount: orders.length,
    payamount: yuan(sums.amount),
    qty: sums.qty,
    salesProportion: sums.amount ? 100 : 0,
    paidQty: countOrders(orders, ({ down, fullPayment }) => down + fullPayment),
    paidAmount: yuan(sums.down + sums.fullPayment),
    returnQty: countOrders(orders, ({ returned }) => returned),
    returnAmount: yuan(sums.returnedAmount),
    deliveryQty: countOrders(orders, ({ sent }) => sent),
    deliveryAmount: yuan(sums.sentAmount),
    undeliveredQty: countOrders(orders, ({ sent, qty }) => sent < qty),
    undeliveredAmount: yuan(amountToSend),
    returnProportion,
    undeliveredProportion,
    deliveryProportion: sums.amount ? Math.round((100 - returnProportion - undeliveredProportion) * 100) / 100 : 0,
  }
}

/** Ranks by orders, by paid orders, or by returns. */
const contents: Record<number, { isCounted: (line: OrderedLine) => boolean; rankingValue: (sums: Ordered) => number }> =
  {
    1: { isCounted: () => true, rankingValue: ({ amount }) => amount },
    2: {
      isCounted: ({ down, fullPayment }) => down + fullPayment > 0,
      rankingValue: ({ down, fullPayment }) => down + fullPayment,
    },
    3: { isCounted: ({ returned }) => returned > 0, rankingValue: ({ returnedAmount }) => returnedAmount },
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
  const { isCounted, rankingValue } = contents[Number(request.input.contentType)] ?? contents[1]
  const { keyOf, named: nameFields } = levels[level]
  const groups = new Map<number, { buyer: Buyer; sums: Ordered }>()
  for (const { customer: buyer, lines } of ordersAsked(request)) {
    const group = groups.get(keyOf(buyer)) ?? { buyer, sums: new Ordered() }
    const countedLines = lines.filter(isCounted)
    for (const line of countedLines) group.sums.add(line)
    if (countedLines.length) groups.set(keyOf(buyer), group)
  }
  const rows = [...groups]
    .sort(([, one], [, other]) => rankingValue(other.sums) - rankingValue(one.sums))
    .map(([key, { buyer, sums }]) => ({
      ...nameFields(key, buyer),
      payment: yuan(sums.open),
      surplus_payment: yuan(sums.open),
      down_payment: yuan(sums.down),
      full_payment: yuan(sums.fullPayment),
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
  const [offline, online, wholesale] = [retail(false), retail(true), wholesaleTotal(request).amount]
  const shares = (...parts: [string, number][]) => {
    const whole = parts.reduce((sum, [, amount]) => sum + Math.max(0, amount), 0)
    return parts.map(([fxName, amount]) => ({ fxName, fxScore: quotient(Math.max(0, amount) * 100, whole, 2) }))
  }
  const daysSoFar = elapsedDays(span).reverse()
  const orders = ordersAsked(request)
  return {
    totalAmount: yuan(offline + online + wholesale),
    posAmount: yuan(offline + online),
    moreAmount: yuan(wholesale),
    saleFxList: [
      ...shares(['批销', wholesale], ['零售', offline + online]),
      ...shares(['线下', offline], ['线上', online]),
    ],
    days: daysSoFar.map((day) => `${dateOf(day).month}/${dateOf(day).date}`),
    data: [
      {
        qsName: '新零售',
        qsAmounts: daysSoFar.map((day) => yuan(sumOf(request.world, { shops, ...days(day, day) }).amount)),
      },
      {
        qsName: '批销',
        qsAmounts: daysSoFar.map((day) =>
          yuan(
            sumOfLines(orders.filter(({ orderedAt }) => dayOf(orderedAt) === day).flatMap(({ lines }) => lines)).amount,
          ),
        ),
      },
    ],
  }
}
