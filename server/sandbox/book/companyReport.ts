// Answers the first page of BI: 零售概况, 全店铺销售额, 会员 and 冠军榜.
import { money } from '../engine/views'
import { isKept, stocksAsked } from '../inventory/asked'
import { stockAt } from '../inventory/ledger'
import type { Request } from '../service'
import { catalogue } from '../world/catalogue'
import { shopsAsked, spanAsked } from './asked'
import { dayOf } from '../world/clock'
import { clerkOf } from './sale'
import { areas, type Branch } from '../world/branches'
import { newMembers } from './members'
import { earlier, stepOf } from './spans'
import { sumOf, type Sums, sumsBy } from './sums'
import { growth, quotient, yuan } from './views'
import { wholesaleAsked } from './wholesaleReport'

/** The sales of the whole company, or of a customer's shops, in a period. */
function asked(request: Request) {
  return { shops: shopsAsked(request), ...spanAsked(request.input, 'dateTimeStart', 'dateTimeEnd') }
}

/** The stock of all warehouses and shops that the user may see. */
function lying(request: Request) {
  const { sku } = catalogue(request.world)
  const everywhere = { ...request, input: {} }
  const places = new Set([
    ...stocksAsked(everywhere).map(({ id }) => id),
    ...shopsAsked(everywhere).flatMap(({ stockId, closed }) => (closed > dayOf(Date.now()) ? stockId : [])),
  ])
  const pieces = [...places]
    .flatMap((stockId) => [...stockAt(request.world, stockId)])
    .filter(([skuId]) => isKept(sku(skuId)))
  return {
    invQty: pieces.reduce((sum, [, qty]) => sum + qty, 0),
    invAmount: money(pieces.reduce((sum, [skuId, qty]) => sum + qty * sku(skuId).retailPrice, 0)),
  }
}

export function retailOverview(request: Request) {
  const question = asked(request)
  const sums = sumOf(request.world, question)
  const before = sumOf(request.world, { shops: question.shops, ...earlier(question, stepOf(question)) })
  const { amount } = wholesaleAsked(request)
  return {
    totalAmount: yuan(sums.amount + amount),
    wholesaleAmount: yuan(amount),
    retailAmount: yuan(sums.amount),
    retailBillCount: sums.bills,
    retailQty: sums.qty,
    qoqRate: growth(sums.amount, before.amount),
    shopCount: sumsBy(request.world, question, ({ shop }) => shop.id).size,
    ...lying(request),
  }
}

/** Sales of the company's own shops, of customers' shops and of the online shop. */
export function salesByShopType(request: Request) {
  const question = asked(request)
  const of = (fits: (shop: Branch) => boolean) =>
    yuan(sumOf(request.world, { ...question, shops: question.shops.filter(fits) }).amount)
  return {
    directAmount: of(({ customerId, isOnline }) => !customerId && !isOnline),
    franchiseAmount: of(({ customerId }) => !!customerId),
    onlineAmount: of(({ isOnline }) => isOnline),
  }
}

export function memberProfile(request: Request) {
  const question = asked(request)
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
    sumsBy(request.world, asked(request), ({ shop }) => shop.areaId),
    (id) => areas.find((area) => area.id === id)?.name,
  )
export function bestShop(request: Request) {
  const question = asked(request)
  return champion(
    sumsBy(request.world, question, ({ shop }) => shop.id),
    (id) => question.shops.find((shop) => shop.id === id)?.shopName,
  )
}
export const bestProduct = (request: Request) =>
  champion(
    sumsBy(request.world, asked(request), (_sale, { sku }) => sku.productName),
    (name) => name,
  )
export function bestClerk(request: Request) {
  const question = asked(request)
  const names = new Map(
    question.shops.flatMap(({ clerks }) => clerks.map(({ id, employeeName }) => [id, employeeName])),
  )
  return champion(sumsBy(request.world, question, clerkOf), (id) => names.get(id))
}
