// Answers 商品分析.
import { properties, valueId } from '../bills/purchase/inquiries'
import { rightsOf } from '../engine/rights'
import { money } from '../engine/views'
import { paged, refuse, type Fields, type Request } from '../service'
import { pictureOf } from '../world/goodsPictures'
import { catalogue } from '../world/catalogue'
import type { Sku } from '../world/goods'
import type { World } from '../world'
import { mustExist, shopsAsked, spanAsked } from './asked'
import { dayOf, dayText } from '../world/clock'
import { leftIn } from './goodsRankings'
import { earlier, stepOf, yearBefore } from './spans'
import { sumOf, Sums, sumsBy } from './sums'
import { discountOf, growth, perBill, quotient, yuan } from './views'

const ids = (value: unknown) => ([value ?? []].flat() as unknown[]).map(Number).filter(Boolean)
const season = properties.find(({ propertyCode }) => propertyCode === 'Season')!
const seasonId = (world: World, name: string) => valueId(world, season, name)

/** Tests whether a SKU fits a request's filters. Colour and size must both fit. */
function fitting({ input, world }: Pick<Request, 'input' | 'world'>) {
  const among = (wanted: number[], id: number) => !wanted.length || wanted.includes(id)
  const [categories, brands, suppliers, products, ofProperties, values] = [
    input.categoryIds,
    input.brandIds,
    input.supplierIds,
    input.productIds,
    [input.propertyValIds ?? [], input.propertyValueIds ?? []].flat(),
    [input.specValIds ?? [], input.specValueIds ?? []].flat(),
  ].map(ids)
  const valuesOf = catalogue(world)
    .skus.flatMap(({ specValues }) => specValues)
    .filter(({ specValueId }) => values.includes(specValueId))
  // Values of one property are alternatives; different properties must all match.
  const meant = properties.filter(({ id }) => ofProperties.some((value) => Math.floor((value + 1) / 100) === id))
  const specs = [...new Set(valuesOf.map(({ specId }) => specId))]
  return (sku: Sku) =>
    among(categories, sku.categoryId) &&
    among(brands, sku.brandId) &&
    among(suppliers, sku.supplierId) &&
    among(products, sku.productId) &&
    meant.every((property) => ofProperties.includes(valueId(world, property, property.of(sku)))) &&
    specs.every((id) => sku.specValues.some(({ specId, specValueId }) => specId === id && values.includes(specValueId)))
}

const longest = 366 * 86_400_000
function asked(request: Request) {
  const { input } = request
  mustExist(input.ouIds ?? input.ouId)
  const span = spanAsked(input)
  if (span.until < span.from) refuse('结束时间必须大于开始时间')
  if (span.until - span.from > longest) refuse('日期范围不超过1年')
  return { shops: shopsAsked(request), ...span, fits: fitting(request) }
}
const maySeeCost = ({ user }: Request) => rightsOf(user, 'ProductAnalysis').ProfitDashboard

/** Rates are fractions. Costs and profits are left out for users who may not see them. */
function figures(request: Request, sums: Sums, all: number): Fields {
  const earned = sums.amount - sums.cost
  return {
    saleAmount: yuan(sums.amount),
    retailPaymount: yuan(sums.listAmount),
    saleQty: sums.qty,
    saleBillCount: sums.bills,
    saleRate: quotient(sums.amount, all),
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
const split =
  (keyOf: (sku: Sku, world: World) => number, nameOf: (sku: Sku, world: World) => Fields) => (request: Request) => {
    const { fits, ...question } = asked(request)
    const known = new Map<number, Sku>()
    const sums = sumsBy(request.world, question, (_sale, { sku }) => {
      if (!fits(sku)) return undefined
      const key = keyOf(sku, request.world)
      known.set(key, sku)
      return key
    })
    const all = [...sums.values()].reduce((sum, { amount }) => sum + amount, 0)
    const rows = [...sums].sort(
      ([, one], [, other]) => (other.amount - one.amount) * (request.input.orderByIsAsc ? -1 : 1),
    )
    const { items, totalCount } = paged(rows, request.input)
    return {
      totalCount,
      items: items.map(([key, own]) => ({ ...nameOf(known.get(key)!, request.world), ...figures(request, own, all) })),
    }
  }
export const byCategory = split(
  ({ categoryId }) => categoryId,
  ({ categoryId, categoryName }) => ({ categoryId, categoryName, categorypathId: String(categoryId) }),
)
export const byBrand = split(
  ({ brandId }) => brandId,
  ({ brandId, brandName }) => ({ brandId, brandName }),
)
export const byProperty = split(
  (sku, world) => seasonId(world, season.of(sku)),
  (sku, world) => ({ propertyValueId: seasonId(world, season.of(sku)), propertyValueName: season.of(sku) || '未指定' }),
)
const valueOf = ({ specValues }: Sku, specId: number) => specValues.find((value) => value.specId === specId)
const bySpecId = [1, 2].map((specId) =>
  split(
    (sku) => valueOf(sku, specId)?.specValueId ?? 0,
    (sku) => ({
      specValueId: valueOf(sku, specId)?.specValueId ?? 0,
      specValueName: valueOf(sku, specId)?.specValueName ?? '未指定',
    }),
  ),
)
export const bySpec = (request: Request) => bySpecId[request.input.specCode === 'Size' ? 1 : 0](request)
export const byGoods = split(
  ({ productId }) => productId,
  ({ productId, productCode, productName }) => ({ productId, productCode, productName }),
)

export function analysisTotal(request: Request) {
  const { fits, shops, ...span } = asked(request)
  const isNarrowed = catalogue(request.world).skus.some((sku) => !fits(sku))
  const amountOf = (time: typeof span) =>
    isNarrowed
      ? (sumsBy(request.world, { shops, ...time }, (_sale, { sku }) => (fits(sku) ? 0 : undefined)).get(0)?.amount ?? 0)
      : sumOf(request.world, { shops, ...time }).amount
  const [now, before, lastYear] = [span, earlier(span, stepOf(span)), earlier(span, yearBefore)].map(amountOf)
  return {
    saleAmount: yuan(now),
    qoQSaleAmount: yuan(before),
    qoQRate: growth(now, before),
    yoYSaleAmount: yuan(lastYear),
    yoYRate: growth(now, lastYear),
  }
}
export function analysisByDay(request: Request) {
  const { fits, ...question } = asked(request)
  const sums = sumsBy(request.world, question, ({ at }, { sku }) => (fits(sku) ? dayOf(at) : undefined))
  const last = dayOf(Math.min(question.until, Date.now()))
  return Array.from(
    { length: Math.max(0, last - dayOf(question.from) + 1) },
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
  const { fits, ...question } = asked(request)
  const sums = sumsBy(request.world, question, (_sale, { sku }) => (fits(sku) ? sku.productId : undefined))
  const left = leftIn(request, question.shops)
  const products = new Map(
    catalogue(request.world)
      .skus.filter((sku) => fits(sku) && (sums.has(sku.productId) || left(sku.productId)))
      .map((sku) => [sku.productId, sku]),
  )
  const all = [...sums.values()].reduce((sum, { amount }) => sum + amount, 0)
  const allLeft = [...products.keys()].reduce((sum, productId) => sum + left(productId), 0)
  const field = measures[Number(request.input.orderByType) - 1] ?? measures[0]
  if (measures.indexOf(field) > 6 && !maySeeCost(request)) refuse('您没有查看毛利权限')
  const rows = [...products].map(([productId, { productCode, productName, retailPrice }]): Fields => {
    const own = sums.get(productId) ?? new Sums()
    return {
      productId,
      productCode,
      productName,
      productPicture: pictureOf(productId),
      actualPayamount: yuan(own.amount),
      saleQty: own.qty,
      invQty: left(productId),
      invRetailAmount: money(left(productId) * retailPrice),
      saleRate: quotient(own.amount * 100, all, 2),
      invRate: quotient(left(productId) * 100, allLeft, 2),
      discount: quotient(discountOf(own), 1, 2),
      ...(maySeeCost(request) && {
        costAmount: yuan(own.cost),
        grossProfit: yuan(own.amount - own.cost),
        grossProfitRate: quotient((own.amount - own.cost) * 100, own.amount, 2),
      }),
    }
  })
  return paged(
    rows.sort((one, other) => (other[field] - one[field]) * (request.input.orderByUpOrDown ? -1 : 1)),
    request.input,
  )
}
