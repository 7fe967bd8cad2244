// Answers 零售分析, 销售毛利 and 组织销售毛利.
import type { Fields, Request } from '../service'
import { startOf } from '../world/clock'
import { seriesOf } from './goods'
import type { Branch } from '../world/branches'
import { earlier, yearBefore } from './spans'
import { Sums, sumsBy } from './sums'
import { quotient, yuan } from './ratios'
import { dataWarehouseQuestion } from './dataWarehouse'
import type { SoldLine } from './sale'

const noSales = new Sums()

/** Filters lines by series. */
const inSeries = ({ SeriesIds }: Fields) => {
  const ids = ([SeriesIds ?? []].flat() as unknown[]).map(Number)
  return ({ sku }: SoldLine) => !ids.length || ids.includes(seriesOf(sku).seriesId)
}

/** Sales now and a year ago in one grouping, largest first. */
export function retailInquiry(request: Request) {
  const question = dataWarehouseQuestion(request)
  const isAsked = inSeries(request.input)
  const yearAgo = { shops: question.shops, ...earlier(question, yearBefore) }
  function rowsBy<Key>(keyOf: (shop: Branch, line: SoldLine) => Key) {
    const [currentSums, lastYearSums] = [question, yearAgo].map((period) =>
      sumsBy(request.world, period, ({ shop }, line) => (isAsked(line) ? keyOf(shop, line) : undefined)),
    )
    return [...new Set([...currentSums.keys(), ...lastYearSums.keys()])]
      .map((key) => ({
        key,
        qty: (currentSums.get(key) ?? noSales).qty,
        actualPayamount: yuan((currentSums.get(key) ?? noSales).amount),
        yoyActualPayamount: yuan((lastYearSums.get(key) ?? noSales).amount),
      }))
      .sort((one, other) => other.actualPayamount - one.actualPayamount)
  }
  if (request.input.IsPenetrate)
    return {
      brands: rowsBy((_shop, { sku }) => sku.brandName).map(({ key: brandName, ...row }) => ({ brandName, ...row })),
    }
  const names = new Map(
    Array.from({ length: 20 }, (_, productId) => seriesOf({ productId })).map(({ seriesId, seriesName }) => [
      seriesId,
      seriesName,
    ]),
  )
  const [summary] = rowsBy(() => 0)
  return {
    summary,
    shops: rowsBy(({ shopName }) => shopName).map(({ key: shopName, ...row }) => ({ shopName, ...row })),
    series: rowsBy((_shop, { sku }) => seriesOf(sku).seriesId).map(({ key: seriesId, ...row }) => ({
      seriesId,
      seriesName: names.get(seriesId),
      ...row,
    })),
    products: rowsBy((_shop, { sku }) => sku.productName)
      .slice(0, 50)
      .map(({ key: productName, qty, actualPayamount }) => ({ productName, qty, actualPayamount })),
  }
}

/** In 万元, exact to the yuan. */
const margin = ({ amount, cost }: Sums) => ({
  actualPayamount: quotient(yuan(amount), 10_000),
  grossAmount: quotient(yuan(amount - cost), 10_000),
  grossPercent: quotient((amount - cost) * 100, amount, 2),
})

/** The profit of the shops. */
export function marginReport(request: Request) {
  const question = dataWarehouseQuestion(request)
  const isAsked = inSeries(request.input)
  const marginRows = <Key extends string | number>(
    shops: Branch[],
    keyOf: (line: SoldLine) => Key,
    keyFields: (key: Key) => object,
  ) =>
    [...sumsBy(request.world, { ...question, shops }, (_sale, line) => (isAsked(line) ? keyOf(line) : undefined))]
      .sort(([, one], [, other]) => other.amount - one.amount)
      .map(([key, sums]) => ({ ...keyFields(key), ...margin(sums) }))
  const seriesById = new Map(
    Array.from({ length: 20 }, (_, productId) => seriesOf({ productId })).map((series) => [series.seriesId, series]),
  )
  const bySeries = (shops: Branch[]) =>
    marginRows(
      shops,
      ({ sku }) => seriesOf(sku).seriesId,
      (id) => seriesById.get(id)!,
    )
  if (request.input.IsPenetrate)
    return {
      retail_series: marginRows(
        question.shops,
        ({ sku }) => sku.brandName,
        (brandName) => ({ brandName }),
      ),
    }
  const byShop = sumsBy(request.world, question, ({ shop }) => shop)
  return {
    retail_total: marginRows(
      question.shops,
      () => 0,
      () => ({}),
    ),
    retail_date: [
      { monthlyDate: new Date(Math.min(Date.now(), question.until) - startOf(0)).toISOString().slice(0, 10) },
    ],
    retail_series: bySeries(question.shops),
    retail_shop: [...byShop]
      .sort(([, one], [, other]) => other.amount - one.amount)
      .map(([shop, sums]) => ({
        shopId: shop.id,
        shopName: shop.shopName,
        ...margin(sums),
        shop_series: bySeries([shop]),
      })),
  }
}
