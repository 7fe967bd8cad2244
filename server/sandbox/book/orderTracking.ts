// Answers 订单跟踪.
import { paged, type Request } from '../service'
import { areaName } from './requestedShops'
import { isLedBy, leaderOf, managers } from './leaders'
import { yuan } from './ratios'
import { buyersAsked, ordersIn, sumOfLines, type OrderedLine, type WholesaleOrder } from './wholesale'
import { momentOf } from '../world/clock'

const ids = (...values: unknown[]) => values.flat().map(Number).filter(Boolean)
/** The requested orders. The search filters all of them on every level. */
function ordersAsked(request: Request) {
  const { input } = request
  const areaIdLists = [
    ids(input.opAreaIds1 ?? []),
    ids(input.opAreaIds2 ?? []),
    ids(input.curOpAreaIds1 ?? []),
    ids(input.curOpAreaIds2 ?? []),
  ].filter((own) => own.length)
  const customer = Number(input.curCustomerId) || 0
  const buyers = buyersAsked({ ...request, input: { ouIds: input.ouIds, customerIds: input.customerIds } }).filter(
    ({ id, areaId, theatreId }) =>
      (!customer || id === customer) &&
      areaIdLists.every((areaIds) => areaIds.includes(areaId) || areaIds.includes(theatreId)) &&
      [input.warZoneManagerName, input.curWarZoneManagerName].every((name) =>
        isLedBy({ areaId, theatreId }, { manager: name, leader: input.marketingHeadName }),
      ),
  )
  const productId = Number(input.curProductId) || 0
  return ordersIn(request.world, buyers, {
    from: momentOf(input.dateTimeStart),
    until: momentOf(input.dateTimeEnd) + 999,
  }).flatMap((order) => {
    const lines = productId ? order.lines.filter(({ sku }) => sku.productId === productId) : order.lines
    return lines.length ? [{ ...order, lines }] : []
  })
}

function figuresOf(lines: OrderedLine[]) {
  const { qty, amount, sentQty, sentAmount } = sumOfLines(lines)
  return {
    qty,
    amount: yuan(amount),
    deliveryQty: sentQty,
    undeliveredQty: qty - sentQty,
    undeliveredAmount: yuan(amount - sentAmount),
  }
}
export const orderedSummary = (request: Request) => {
  const orders = ordersAsked(request)
  return { billCount: orders.length, ...figuresOf(orders.flatMap(({ lines }) => lines)) }
}
/** The ordered goods by group, largest first. */
const grouped =
  (
    keyOf: (order: WholesaleOrder, line: OrderedLine) => number,
    nameFields: (order: WholesaleOrder, line: OrderedLine) => object,
  ) =>
  (request: Request) => {
    const groups = new Map<number, { name: object; lines: OrderedLine[] }>()
    for (const order of ordersAsked(request)) {
      for (const line of order.lines) {
        const group = groups.get(keyOf(order, line)) ?? { name: nameFields(order, line), lines: [] }
        group.lines.push(line)
        groups.set(keyOf(order, line), group)
      }
    }
    return paged(
      [...groups.values()]
        .map(({ name, lines }) => ({ ...name, ...figuresOf(lines) }))
        .sort((one, other) => other.amount - one.amount),
      request.input,
    )
  }

export const orderedByManager = grouped(
  ({ customer }) => customer.areaId,
  ({ customer: { areaId, theatreId } }) => ({
    opAreaId1: theatreId,
    opAreaName1: areaName(theatreId),
    opAreaId2: areaId,
    opAreaName2: areaName(areaId),
    warZoneManager: managers[theatreId],
    marketingHead: leaderOf(areaId),
  }),
)
export const orderedByCustomer = grouped(
  ({ customer }) => customer.id,
  ({ customer }) => ({ customerId: customer.id, customerName: customer.contactName }),
)
export const orderedByGoods = grouped(
  (_order, { sku }) => sku.productId,
  (_order, { sku: { productId, productName, productCode } }) => ({ productId, productName, productCode }),
)
export const ordersOfGoods = (request: Request) =>
  paged(
    ordersAsked(request).flatMap(({ billCode, orderedAt, deliveryAt, lines }) =>
      lines.map((line) => ({
        billCode,
        billDate: new Date(orderedAt).toISOString(),
        deliveryDate: new Date(deliveryAt).toISOString(),
        skuId: line.sku.skuId,
        specName: line.sku.specName,
        ...figuresOf([line]),
      })),
    ),
    request.input,
  )
