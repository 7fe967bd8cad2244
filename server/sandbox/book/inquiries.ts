// Answers 零售分析, 销售毛利 and 组织销售毛利.
import type { Fields, Request } from '../service'
import { startOf } from '../world/clock'
import { seriesOf } from './goods'
import type { Branch } from '../world/branches'
import { earlier, yearBefore } from './spans'
import { Sums, sumsBy } from './sums'
import { quotient, yuan } from './views'
import { warehouseAsked } from './warehouse'
import type { SoldLine } from './sale'

const none = new Sums()

/** Filters lines by series. */
const inSeries = ({ SeriesIds }: Fields) => {
  const ids = ([SeriesIds ?? []].flat() as unknown[]).map(Number)
  return ({ sku }: SoldLine) => !ids.length || ids.includes(seriesOf(sku).seriesId)
}

/** Sales now and a year ago in one grouping, largest first. */
export function retailInquiry(request: Request) {
  const asked = warehouseAsked(request)
  const isAsked = inSeries(request.input)
  const before = { shops: asked.shops, ...earlier(asked, yearBefore) }
  function split<Key>(keyOf: (shop: Branch, line: SoldLine) => Key) {
    const [now, lastYear] = [asked, before].map((question) =>
      sumsBy(request.world, question, ({ shop }, line) => (isAsked(line) ? keyOf(shop, line) : undefined)),
    )
    return [...new Set([...now.keys(), ...lastYear.keys()])]
      .map((key) => ({
        key,
        qty: (now.get(key) ?? none).qty,
        actualPayamount: yuan((now.get(key) ?? none).amount),
        yoyActualPayamount: yuan((lastYear.get(key) ?? none).amount),
      }))
      .sort((one, other) => other.actualPayamount - one.actualPayamount)
  }
  if (request.input.IsPenetrate)
    return {
      brands: split((_shop, { sku }) => sku.brandName).map(({ key: brandName, ...row }) => ({ brandName, ...row })),
    }
  const names = new Map(
    Array.from({ length: 20 }, (_, productId) => seriesOf({ productId })).map(({ seriesId, seriesName }) => [
      seriesId,
      seriesName,
    ]),
  )
  const [summary] = split(() => 0)
  return {
    summary,
    shops: split(({ shopName }) => shopName).map(({ key: shopName, ...row }) => ({ shopName, ...row })),
    series: split((_shop, { sku }) => seriesOf(sku).seriesId).map(({ key: seriesId, ...row }) => ({
      seriesId,
      seriesName: names.get(seriesId),
      ...row,
    })),
    products: split((_shop, { sku }) => sku.productName)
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
  const asked = warehouseAsked(request)
  const isAsked = inSeries(request.input)
  const rows = <Key extends string | number>(
    shops: Branch[],
    keyOf: (line: SoldLine) => Key,
    show: (key: Key) => object,
  ) =>
    [...sumsBy(request.world, { ...asked, shops }, (_sale, line) => (isAsked(line) ? keyOf(line) : undefined))]
      .sort(([, one], [, other]) => other.amount - one.amount)
      .map(([key, sums]) => ({ ...show(key), ...margin(sums) }))
  const names = new Map(
    Array.from({ length: 20 }, (_, productId) => seriesOf({ productId })).map((series) => [series.seriesId, series]),
  )
  const bySeries = (shops: Branch[]) =>
    rows(
      shops,
      ({ sku }) => seriesOf(sku).seriesId,
      (id) => names.get(id)!,
    )
  if (request.input.IsPenetrate)
    return {
      retail_series: rows(
        asked.shops,
        ({ sku }) => sku.brandName,
        (brandName) => ({ brandName }),
      ),
    }
  const byShop = sumsBy(request.world, asked, ({ shop }) => shop)
  return {
    retail_total: rows(
      asked.shops,
      () => 0,
      () => ({}),
    ),
    retail_date: [{ monthlyDate: new Date(Math.min(Date.now(), asked.until) - startOf(0)).toISOString().slice(0, 10) }],
    retail_series: bySeries(asked.shops),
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
