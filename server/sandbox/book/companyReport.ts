// Answers the first page of BI: 零售概况, 全店铺销售额, 会员 and 冠军榜.
import { money } from '../engine/views'
import { isStockItem, stocksAsked } from '../inventory/requestedStocks'
import { stockAt } from '../inventory/ledger'
import type { Request } from '../service'
import { catalogue } from '../world/catalogue'
import { shopsAsked, spanAsked } from './requestedShops'
import { dayOf } from '../world/clock'
import { clerkOf } from './sale'
import { areas, type Branch } from '../world/branches'
import { newMembers } from './members'
import { earlier, stepOf } from './spans'
import { sumOf, type Sums, sumsBy } from './sums'
import { growth, quotient, yuan } from './ratios'
import { wholesaleTotal } from './wholesaleReport'

/** The sales of the whole company, or of a customer's shops, in a period. */
function questionOf(request: Request) {
  return { shops: shopsAsked(request), ...spanAsked(request.input, 'dateTimeStart', 'dateTimeEnd') }
}

/** The stock of all warehouses and shops that the user may see. */
function stockFigures(request: Request) {
  const { sku } = catalogue(request.world)
  const everywhere = { ...request, input: {} }
  const stockIds = new Set([
    ...stocksAsked(everywhere).map(({ id }) => id),
    ...shopsAsked(everywhere).flatMap(({ stockId, closed }) => (closed > dayOf(Date.now()) ? stockId : [])),
  ])
  const pieces = [...stockIds]
    .flatMap((stockId) => [...stockAt(request.world, stockId)])
    .filter(([skuId]) => isStockItem(sku(skuId)))
  return {
    invQty: pieces.reduce((sum, [, qty]) => sum + qty, 0),
    invAmount: money(pieces.reduce((sum, [skuId, qty]) => sum + qty * sku(skuId).retailPrice, 0)),
  }
}

export function retailOverview(request: Request) {
  const question = questionOf(request)
  const sums = sumOf(request.world, question)
  const sumsBefore = sumOf(request.world, { shops: question.shops, ...earlier(question, stepOf(question)) })
  const { amount } = wholesaleTotal(request)
  return {
    totalAmount: yuan(sums.amount + amount),
    wholesaleAmount: yuan(amount),
    retailAmount: yuan(sums.amount),
    retailBillCount: sums.bills,
    retailQty: sums.qty,
    qoqRate: growth(sums.amount, sumsBefore.amount),
    shopCount: sumsBy(request.world, question, ({ shop }) => shop.id).size,
    ...stockFigures(request),
  }
}

/** Sales of the company's own shops, of customers' shops and of the online shop. */
export function salesByShopType(request: Request) {
  const question = questionOf(request)
  const amountOf = (fits: (shop: Branch) => boolean) =>
    yuan(sumOf(request.world, { ...question, shops: question.shops.filter(fits) }).amount)
  return {
    directAmount: amountOf(({ customerId, isOnline }) => !customerId && !isOnline),
    franchiseAmount: amountOf(({ customerId }) => !!customerId),
    onlineAmount: amountOf(({ isOnline }) => isOnline),
  }
}

export function memberProfile(request: Request) {
  const question = questionOf(request)
  const sums = sumOf(request.world, question)
  return {
    memberActualPayamount: yuan(sums.memberAmount),
    memberSalesRatio: quotient(sums.memberAmount * 100, sums.amount, 2),
    addMemberCount: newMembers(request.world, question.shops, question),
  }
}

/** The area, shop, clerk or product with the highest sales. */
function champion<Key>(sums: Map<Key, Sums>, nameOf: (key: Key) => string | undefined) {
  const best = [...sums].filter(([key]) => nameOf(key)).sort(([, one], [, other]) => other.amount - one.amount)[0]
  return best && { id: best[0], name: nameOf(best[0]), payamount: yuan(best[1].amount), qty: best[1].qty }
}
export const bestArea = (request: Request) =>
  champion(
    sumsBy(request.world, questionOf(request), ({ shop }) => shop.areaId),
    (id) => areas.find((area) => area.id === id)?.name,
  )
export function bestShop(request: Request) {
  const question = questionOf(request)
  return champion(
    sumsBy(request.world, question, ({ shop }) => shop.id),
    (id) => question.shops.find((shop) => shop.id === id)?.shopName,
  )
}
export const bestProduct = (request: Request) =>
  champion(
    sumsBy(request.world, questionOf(request), (_sale, { sku }) => sku.productName),
    (name) => name,
  )
export function bestClerk(request: Request) {
  const question = questionOf(request)
  const names = new Map(
    question.shops.flatMap(({ clerks }) => clerks.map(({ id, employeeName }) => [id, employeeName])),
  )
  return champion(sumsBy(request.world, question, clerkOf), (id) => names.get(id))
}
