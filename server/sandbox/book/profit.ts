// Answers 店铺利润.
import { paged, type Request } from '../service'
import type { World } from '../world'
import type { Sku } from '../world/goods'
import { areaName, mustExist, shopsAsked, spanAsked } from './requestedShops'
import { dayOf } from '../world/clock'
import { amountOf, expensesOf } from './expenses'
import { isLedBy } from './leaders'
import { groupsOf, type Branch } from '../world/branches'
import type { Span } from './spans'
import { sumOf, sumsBy, type Sums } from './sums'
import { quotient, yuan } from './ratios'

/** The requested shops and month. The region and closed shops have fields of their own. */
export function profitQuestion(request: Request) {
  const { input } = request
  mustExist(input.ouIds)
  const theatreIds = ([input.areaParentIds ?? []].flat() as unknown[]).map(Number).filter(Boolean)
  const span = spanAsked(input)
  const isOpen = ({ closed }: Branch) => closed > dayOf(Date.now())
  const shops = shopsAsked(request).filter(
    (shop) =>
      (!theatreIds.length || theatreIds.includes(shop.theatreId)) &&
      (typeof input.shopStatus !== 'number' || isOpen(shop) === !!input.shopStatus) &&
      isLedBy(shop, { manager: input.theaterGeneralManager, leader: input.marketLeader }),
  )
  return { shops, ...span }
}
/** The provinces of the requested shops. */
export const areasAsked = (request: Request) =>
  groupsOf(profitQuestion(request).shops, ({ areaId }) => areaId).map(([opAreaId, [{ theatreId }]]) => ({
    areaParentId: theatreId,
    areaParentName: areaName(theatreId),
    opAreaId,
    opAreaName: areaName(opAreaId),
    isAreaParent: false,
  }))

const gross = ({ amount, cost }: Sums) => ({
  amount: yuan(amount),
  productCostAmount: yuan(cost),
  grossProfit: yuan(amount - cost),
  grossMargin: quotient(amount - cost, amount),
})
/** The profit of some shops. Without sales the margin is 0, whatever the shop costs. */
function profitOf(world: World, shops: Branch[], span: Span) {
  const sums = sumOf(world, { shops, ...span })
  const expenses = amountOf(expensesOf(world, shops, span))
  const net = sums.amount - sums.cost - expenses
  return { ...gross(sums), shopAmount: yuan(expenses), netProfit: yuan(net), netMargin: quotient(net, sums.amount) }
}

export const profit = (request: Request) =>
  profitOf(request.world, profitQuestion(request).shops, profitQuestion(request))
export const profitOfAreas = (request: Request) => {
  const { shops, ...span } = profitQuestion(request)
  return paged(
    groupsOf(shops, ({ areaId }) => areaId).map(([opAreaId, areaShops]) => ({
      opAreaId,
      opAreaName: areaName(opAreaId),
      ...profitOf(request.world, areaShops, span),
    })),
    request.input,
  )
}
/** The profit of each shop, lowest first. */
export function profitOfShops(request: Request) {
  const { shops, ...span } = profitQuestion(request)
  const rows = shops
    .map((shop) => ({ shopId: shop.id, shopName: shop.shopName, ...profitOf(request.world, [shop], span) }))
    .filter(({ amount, shopAmount }) => amount || shopAmount)
  return paged(
    rows.sort((one, other) => one.netProfit - other.netProfit),
    request.input,
  )
}
/** The profit of one shop. Its expenses aren't listed, and only show in the net profit. */
export function profitOfShop(request: Request) {
  const { shopAmount: _amount, ...figures } = profit(request)
  return figures
}
export function profitOfGoods(request: Request) {
  const skus = new Map<number, Sku>()
  const sums = sumsBy(request.world, profitQuestion(request), (_sale, { sku }) => {
    skus.set(sku.productId, sku)
    return sku.productId
  })
  const rows = [...sums].sort(([, one], [, other]) => one.amount - one.cost - other.amount + other.cost)
  const { items, totalCount } = paged(rows, request.input)
  return {
    totalCount,
    items: items.map(([productId, productSums]) => ({
      productId,
      productCode: skus.get(productId)!.productCode,
      productName: skus.get(productId)!.productName,
      ...gross(productSums),
    })),
  }
}
