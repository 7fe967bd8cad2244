// Answers 商品分析.
import { properties, valueId } from '../bills/purchase/inquiries'
import { rightsOf } from '../engine/rights'
import { money } from '../engine/views'
import { paged, refuse, type Fields, type Request } from '../service'
import { pictureOf } from '../world/goodsPictures'
import { catalogue } from '../world/catalogue'
import type { Sku } from '../world/goods'
import type { World } from '../world'
import { mustExist, shopsAsked, spanAsked } from './requestedShops'
import { dayOf, dayText } from '../world/clock'
import { stockInShops } from './goodsRankings'
import { earlier, stepOf, yearBefore } from './spans'
import { sumOf, Sums, sumsBy } from './sums'
import { discountOf, growth, perBill, quotient, yuan } from './ratios'

const ids = (value: unknown) => ([value ?? []].flat() as unknown[]).map(Number).filter(Boolean)
const season = properties.find(({ propertyCode }) => propertyCode === 'Season')!
const seasonId = (world: World, name: string) => valueId(world, season, name)

/** Tests whether a SKU fits a request's filters. Colour and size must both fit. */
function skuFilter({ input, world }: Pick<Request, 'input' | 'world'>) {
  const among = (wanted: number[], id: number) => !wanted.length || wanted.includes(id)
  const [categories, brands, suppliers, products, propertyValueIds, specValueIds] = [
    input.categoryIds,
    input.brandIds,
    input.supplierIds,
    input.productIds,
    [input.propertyValIds ?? [], input.propertyValueIds ?? []].flat(),
    [input.specValIds ?? [], input.specValueIds ?? []].flat(),
  ].map(ids)
  const chosenValues = catalogue(world)
    .skus.flatMap(({ specValues }) => specValues)
    .filter(({ specValueId }) => specValueIds.includes(specValueId))
  // Values of one property are alternatives; different properties must all match.
  const chosenProperties = properties.filter(({ id }) =>
    propertyValueIds.some((value) => Math.floor((value + 1) / 100) === id),
  )
  const specIds = [...new Set(chosenValues.map(({ specId }) => specId))]
  return (sku: Sku) =>
    among(categories, sku.categoryId) &&
    among(brands, sku.brandId) &&
    among(suppliers, sku.supplierId) &&
    among(products, sku.productId) &&
    chosenProperties.every((property) => propertyValueIds.includes(valueId(world, property, property.skuValue(sku)))) &&
    specIds.every((id) =>
      sku.specValues.some(({ specId, specValueId }) => specId === id && specValueIds.includes(specValueId)),
    )
}

const longest = 366 * 86_400_000
function questionOf(request: Request) {
  const { input } = request
  mustExist(input.ouIds ?? input.ouId)
  const span = spanAsked(input)
  if (span.until < span.from) refuse('结束时间必须大于开始时间')
  if (span.until - span.from > longest) refuse('日期范围不超过1年')
  return { shops: shopsAsked(request), ...span, fits: skuFilter(request) }
}
const maySeeCost = ({ user }: Request) => rightsOf(user, 'ProductAnalysis').ProfitDashboard

/** Rates are fractions. Costs and profits are left out for users who may not see them. */
function figures(request: Request, sums: Sums, totalAmount: number): Fields {
  const earned = sums.amount - sums.cost
  return {
    saleAmount: yuan(sums.amount),
    retailPaymount: yuan(sums.listAmount),
    saleQty: sums.qty,
    saleBillCount: sums.bills,
    saleRate: quotient(sums.amount, totalAmount),
    customerOnePrice: perBill(sums),
    avgDiscount: discountOf(sums),
    ...(maySeeCost(request) && {
      costPrice: quotient(sums.cost / 100, sums.qty, 2),
      costAmount: yuan(sums.cost),
      grossMarginAmount: yuan(earned),
      grossMarginRate: quotient(earned, sums.amount),
    }),
  }
}

/** Sales, grouped by a property of the goods; largest first, unless the smallest are asked for. */
const groupedSales =
  (keyOf: (sku: Sku, world: World) => number, nameOf: (sku: Sku, world: World) => Fields) => (request: Request) => {
    const { fits, ...question } = questionOf(request)
    const skuByKey = new Map<number, Sku>()
    const sums = sumsBy(request.world, question, (_sale, { sku }) => {
      if (!fits(sku)) return undefined
      const key = keyOf(sku, request.world)
      skuByKey.set(key, sku)
      return key
    })
    const totalAmount = [...sums.values()].reduce((sum, { amount }) => sum + amount, 0)
    const rows = [...sums].sort(
      ([, one], [, other]) => (other.amount - one.amount) * (request.input.orderByIsAsc ? -1 : 1),
    )
    const { items, totalCount } = paged(rows, request.input)
    return {
      totalCount,
      items: items.map(([key, groupSums]) => ({
        ...nameOf(skuByKey.get(key)!, request.world),
        ...figures(request, groupSums, totalAmount),
      })),
    }
  }
export const byCategory = groupedSales(
  ({ categoryId }) => categoryId,
  ({ categoryId, categoryName }) => ({ categoryId, categoryName, categorypathId: String(categoryId) }),
)
export const byBrand = groupedSales(
  ({ brandId }) => brandId,
  ({ brandId, brandName }) => ({ brandId, brandName }),
)
export const byProperty = groupedSales(
  (sku, world) => seasonId(world, season.skuValue(sku)),
  (sku, world) => ({
    propertyValueId: seasonId(world, season.skuValue(sku)),
    propertyValueName: season.skuValue(sku) || '未指定',
  }),
)
const valueOf = ({ specValues }: Sku, specId: number) => specValues.find((value) => value.specId === specId)
const bySpecId = [1, 2].map((specId) =>
  groupedSales(
    (sku) => valueOf(sku, specId)?.specValueId ?? 0,
    (sku) => ({
      specValueId: valueOf(sku, specId)?.specValueId ?? 0,
      specValueName: valueOf(sku, specId)?.specValueName ?? '未指定',
    }),
  ),
)
export const bySpec = (request: Request) => bySpecId[request.input.specCode === 'Size' ? 1 : 0](request)
export const byGoods = groupedSales(
  ({ productId }) => productId,
  ({ productId, productCode, productName }) => ({ productId, productCode, productName }),
)

export function analysisTotal(request: Request) {
  const { fits, shops, ...span } = questionOf(request)
  const isNarrowed = catalogue(request.world).skus.some((sku) => !fits(sku))
  const amountOf = (time: typeof span) =>
    isNarrowed
      ? (sumsBy(request.world, { shops, ...time }, (_sale, { sku }) => (fits(sku) ? 0 : undefined)).get(0)?.amount ?? 0)
      : sumOf(request.world, { shops, ...time }).amount
  const [amount, amountBefore, amountLastYear] = [span, earlier(span, stepOf(span)), earlier(span, yearBefore)].map(
    amountOf,
  )
  return {
    saleAmount: yuan(amount),
    qoQSaleAmount: yuan(amountBefore),
    qoQRate: growth(amount, amountBefore),
    yoYSaleAmount: yuan(amountLastYear),
    yoYRate: growth(amount, amountLastYear),
  }
}
export function analysisByDay(request: Request) {
  const { fits, ...question } = questionOf(request)
  const sums = sumsBy(request.world, question, ({ at }, { sku }) => (fits(sku) ? dayOf(at) : undefined))
  const lastDay = dayOf(Math.min(question.until, Date.now()))
  return Array.from(
    { length: Math.max(0, lastDay - dayOf(question.from) + 1) },
    (_, index) => dayOf(question.from) + index,
  ).map((day) => ({ data: dayText(day), saleAmount: yuan(sums.get(day)?.amount ?? 0) }))
}

/** The measures by which a list can be ordered, by number. Only some users see the last two. */
const measures = [
  'actualPayamount',
  'saleQty',
  'invQty',
  'invRetailAmount',
  'saleRate',
  'invRate',
  'discount',
  'costAmount',
  'grossProfit',
]
/** Each product with its sales and remaining stock. Rates are percentages. */
export function goodsTable(request: Request) {
  const { fits, ...question } = questionOf(request)
  const sums = sumsBy(request.world, question, (_sale, { sku }) => (fits(sku) ? sku.productId : undefined))
  const stockOf = stockInShops(request, question.shops)
  const products = new Map(
    catalogue(request.world)
      .skus.filter((sku) => fits(sku) && (sums.has(sku.productId) || stockOf(sku.productId)))
      .map((sku) => [sku.productId, sku]),
  )
  const totalAmount = [...sums.values()].reduce((sum, { amount }) => sum + amount, 0)
  const totalStock = [...products.keys()].reduce((sum, productId) => sum + stockOf(productId), 0)
  const field = measures[Number(request.input.orderByType) - 1] ?? measures[0]
  if (measures.indexOf(field) > 6 && !maySeeCost(request)) refuse('您没有查看毛利权限')
  const rows = [...products].map(([productId, { productCode, productName, retailPrice }]): Fields => {
    const productSums = sums.get(productId) ?? new Sums()
    return {
      productId,
      productCode,
      productName,
      productPicture: pictureOf(productId),
      actualPayamount: yuan(productSums.amount),
      saleQty: productSums.qty,
      invQty: stockOf(productId),
      invRetailAmount: money(stockOf(productId) * retailPrice),
      saleRate: quotient(productSums.amount * 100, totalAmount, 2),
      invRate: quotient(stockOf(productId) * 100, totalStock, 2),
      discount: quotient(discountOf(productSums), 1, 2),
      ...(maySeeCost(request) && {
        costAmount: yuan(productSums.cost),
        grossProfit: yuan(productSums.amount - productSums.cost),
        grossProfitRate: quotient((productSums.amount - productSums.cost) * 100, productSums.amount, 2),
      }),
    }
  })
  return paged(
    rows.sort((one, other) => (other[field] - one[field]) * (request.input.orderByUpOrDown ? -1 : 1)),
    request.input,
  )
}
