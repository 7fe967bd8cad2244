import { shopsAsked, spanAsked } from '../book/requestedShops'
import { costOf } from '../book/goods'
import { billCodeOf } from '../book/sales'
import type { Branch } from '../world/branches'
import type { Span } from '../book/spans'
import { eachSale } from '../book/sums'
import { yuan } from '../book/ratios'
import { pageOf } from '../engine/list'
import { rightsOf } from '../engine/rights'
import type { Moved } from '../engine/moves'
import { money } from '../engine/views'
import { anyCase, refuse, type Method, type Request } from '../service'
import { catalogue } from '../world/catalogue'
import type { Sku } from '../world/goods'
import { goodsAsked } from './requestedStocks'
import { grouped } from './grouped'
import { kindName } from './kindNames'
import { movesIn, stockAt } from './ledger'

/** The requested shops. Their areas have other field names here. */
function shopsOf({ input, ...request }: Request) {
  const opAreaIds = [input.provinceList ?? [], input.availableBusinessZones ?? []].flat()
  const shops = shopsAsked({ ...request, input: anyCase({ ...input, opAreaIds }) })
  return Number(input.shopStatus ?? 1)
    ? shops.filter(({ closed }) => closed === Infinity)
    : shops.filter(({ closed }) => closed !== Infinity)
}
const spanOf = ({ input }: Request): Span =>
  input.queryEndTime ? spanAsked(input, 'queryStarTime', 'queryEndTime') : { from: Date.now(), until: Date.now() }

const columns = [
  'beginQty',
  'posOutQty',
  'posInQty',
  'moveInQty',
  'moveOutQty',
  'otherInQty',
  'otherOutQty',
  'endQty',
] as const
type Change = Record<(typeof columns)[number], number>
const noChange = (): Change => ({
  beginQty: 0,
  posOutQty: 0,
  posInQty: 0,
  moveInQty: 0,
  moveOutQty: 0,
  otherInQty: 0,
  otherOutQty: 0,
  endQty: 0,
})
const plus = (one: Change, other: Change) =>
  Object.fromEntries(columns.map((name) => [name, one[name] + other[name]])) as Change

/** The column of a move: sale, transfer or other. Reversed moves count negative. */
function columnOf({ qty, by }: Moved): [column: keyof Change, qty: number] {
  if (by.kind === 'till') return qty < 0 ? ['posOutQty', -qty] : ['posInQty', qty]
  if (by.kind === 'transferReceipt') return ['moveInQty', qty]
  if (by.kind === 'transferOutOfStock') return ['moveOutQty', -qty]
  return qty < 0 ? ['otherOutQty', -qty] : ['otherInQty', qty]
}

/** The stock of a shop at the start and end of a period for each SKU, and the changes in between. */
function changesIn({ world }: Request, { stockId }: Branch, span: Span, skuIds: Set<number>) {
  const changes = new Map<number, Change>()
  const changeOf = (skuId: number) => changes.get(skuId) ?? changes.set(skuId, noChange()).get(skuId)!
  for (const [skuId, qty] of stockAt(world, stockId, span.until))
    if (qty && skuIds.has(skuId)) Object.assign(changeOf(skuId), { beginQty: qty, endQty: qty })
  for (const move of movesIn(world, stockId, span)) {
    if (!skuIds.has(move.skuId)) continue
    const change = changeOf(move.skuId)
    const [column, qty] = columnOf(move)
    change[column] += qty
    change.beginQty -= move.qty
  }
  return changes
}
const idsOf = (skus: Sku[]) => new Set(skus.map(({ skuId }) => skuId))

/** The shops of the report on changes. Their goods are loaded one by one. */
export const changedShops: Method = (request) =>
  pageOf(shopsOf(request), request.input, ({ id, shopName, stockId }) => ({
    shopId: id,
    shopName,
    stockId,
    productList: [],
  }))

/** The changes by product, with their sum in a row without a name; `type` 1 means the sum alone. */
export const productChanges: Method = (request) => {
  const { input, world } = request
  const skuIds = idsOf(goodsAsked(world, input))
  const changes = shopsOf(request).flatMap((shop) => [...changesIn(request, shop, spanOf(request), skuIds)])
  const sum = { productName: null, ...changes.reduce((total, [, change]) => plus(total, change), noChange()) }
  if (Number(input.type)) return { items: [sum], totalCount: 1 }
  const { sku } = catalogue(world)
  const products = [...grouped(changes, ([skuId]) => sku(skuId).productId)].map(([productId, ownChanges]) => ({
    productId,
    productName: sku(ownChanges[0][0]).productName as string | null,
    ...ownChanges.reduce((total, [, change]) => plus(total, change), noChange()),
  }))
  const page = pageOf(products, input, (row) => row)
  return { ...page, items: [...page.items, sum] }
}

/** The groupings of the stock: categories, products or SKUs. */
const views: Record<number, { key: (sku: Sku) => unknown; names: (sku: Sku) => object }> = {
  1: { key: ({ categoryId }) => categoryId, names: ({ categoryName }) => ({ categorName: categoryName }) },
  2: { key: ({ productId }) => productId, names: ({ productId, productName }) => ({ productId, productName }) },
  3: {
    key: ({ skuId }) => skuId,
    names: ({ skuId, productName, colorName, sizeName }) => ({ skuId, productName, color: colorName, size: sizeName }),
  },
}

/** The stock of shops at the end of a period, largest first, and its sum, which has the share −1. */
function stockRows(request: Request, shops: Branch[], type: number) {
  const { world, input, user } = request
  const maySeeCost = rightsOf(user, 'storeInventoryInquiry').ProfitDashboard
  const skus = goodsAsked(world, input)
  const { until } = spanOf(request)
  const pieces = shops.map(({ stockId }) => stockAt(world, stockId, until))
  const skusInStock = skus
    .map((sku) => ({ sku, qty: pieces.reduce((sum, held) => sum + (held.get(sku.skuId) ?? 0), 0) }))
    .filter(({ qty }) => qty)
  const sums = (rows: typeof skusInStock) => ({
    qty: rows.reduce((sum, { qty }) => sum + qty, 0),
    ...(maySeeCost && { invCostAmount: yuan(rows.reduce((sum, { sku, qty }) => sum + costOf(sku) * qty, 0)) }),
  })
  const totals = sums(skusInStock)
  const rows = [...grouped(skusInStock, ({ sku }) => views[type].key(sku)).values()].map((group) => ({
    ...views[type].names(group[0].sku),
    ...sums(group),
    invratio: totals.qty ? Math.round((sums(group).qty / totals.qty) * 10_000) / 10_000 : 0,
  }))
  return {
    rows: rows.sort((one, other) => other.qty - one.qty),
    sum: { ...totals, invratio: -1, productCount: rows.length },
  }
}

export const stockOfShops: Method = (request) => {
  const type = Number(request.input.type)
  const shops = shopsOf(request)
    .map((shop) => ({ shop, ...stockRows(request, [shop], type) }))
    .sort((one, other) => other.sum.qty - one.sum.qty)
  return pageOf(shops, request.input, ({ shop, rows, sum }) => ({
    shopId: shop.id,
    shopName: shop.shopName,
    stockId: shop.stockId,
    stockName: shop.stockName,
    productDto: rows.length ? [...rows.slice(0, 10), sum] : [],
  }))
}
export const stockOfAll =
  (type: number): Method =>
  (request) => {
    const { rows, sum } = stockRows(request, shopsOf(request), type)
    const page = pageOf(rows, request.input, (row) => row as object)
    return { ...page, items: rows.length ? [...page.items, sum] : [] }
  }

/** The moves of one product in one shop, bill by bill, with the amounts of its sales. */
function billsOfProduct(request: Request) {
  const { world, input } = request
  const [shop] = Number(input.shopId) ? shopsAsked({ ...request, input: anyCase({ shopId: input.shopId }) }) : []
  if (!shop) refuse('店铺不存在')
  const span = spanOf(request)
  const { sku } = catalogue(world)
  const isOfProduct = (skuId: number) => !Number(input.productId) || sku(skuId).productId === Number(input.productId)
  // An exchange for the same goods has a returned and a sold piece on one bill.
  const keyOf = (billCode: string, skuId: number, isSold: boolean) => `${billCode}/${skuId}/${isSold}`
  const paidByKey = new Map<string, number>()
  eachSale(world, { shops: [shop], ...span }, (sale) => {
    for (const {
      sku: { skuId },
      qty,
      amount,
    } of sale.lines) {
      const key = keyOf(billCodeOf(sale), skuId, qty > 0)
      paidByKey.set(key, (paidByKey.get(key) ?? 0) + amount)
    }
  })
  const moves = movesIn(world, shop.stockId, span)
    .filter(({ skuId }) => isOfProduct(skuId))
    .reverse()
  return [...grouped(moves, ({ by }) => by.billCode)].map(([billCode, billMoves]) => ({
    billCode,
    billTypeName: kindName(billMoves[0]),
    checkTime: new Date(billMoves[0].time).toISOString(),
    productList: [...grouped(billMoves, ({ skuId, qty }) => keyOf(billCode, skuId, qty < 0))].map(([key, skuMoves]) => {
      const { productName, colorName, sizeName } = sku(skuMoves[0].skuId)
      return {
        productName,
        color: colorName,
        size: sizeName,
        qty: skuMoves.reduce((sum, { qty }) => sum + qty, 0),
        retailPrice: yuan(paidByKey.get(key) ?? 0),
      }
    }),
  }))
}
export const productBills: Method = (request) => pageOf(billsOfProduct(request), request.input, (bill) => bill)
export const productBillTotals: Method = (request) => {
  const lines = billsOfProduct(request).flatMap(({ productList }) => productList)
  const sum = (of: (line: (typeof lines)[number]) => number) => money(lines.reduce((all, line) => all + of(line), 0))
  return {
    qty: sum(({ qty }) => qty),
    retailPrice: sum(({ retailPrice }) => retailPrice),
    outQty: sum(({ qty }) => Math.max(0, -qty)),
    inQty: sum(({ qty }) => Math.max(0, qty)),
  }
}
