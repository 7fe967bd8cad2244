import { properties } from '../bills/purchase/inquiries'
import { dayOf, startOf } from '../world/clock'
import { money } from '../engine/views'
import { anyCase, paged, type Request } from '../service'
import { catalogue } from '../world/catalogue'
import type { Sku } from '../world/goods'
import type { Stock } from '../world/stocks'
import type { World } from '../world'
import { isStockItem, stocksAsked } from './requestedStocks'
import { movesIn, stockAt } from './ledger'

const day = 86_400_000
/** Older goods count as this old, in days. */
const maxAge = 400

/** The pieces of each SKU in a warehouse by their age in days. The oldest are sold first. */
function agesIn(world: World, stockId: number) {
  const now = Date.now()
  const arrivals = movesIn(world, stockId, { from: startOf(dayOf(now) - maxAge), until: now })
    .filter(({ qty, by }) => qty > 0 && by.kind !== 'till')
    .reverse()
  const remainingBySku = new Map([...stockAt(world, stockId)].filter(([, qty]) => qty > 0))
  const ages = new Map([...remainingBySku].map(([skuId]) => [skuId, [] as { days: number; qty: number }[]]))
  for (const { skuId, qty, time } of arrivals) {
    const remainingQty = remainingBySku.get(skuId) ?? 0
    if (!remainingQty) continue
    ages.get(skuId)!.push({ days: Math.max(1, Math.ceil((now - time) / day)), qty: Math.min(qty, remainingQty) })
    remainingBySku.set(skuId, Math.max(0, remainingQty - qty))
  }
  for (const [skuId, qty] of remainingBySku) if (qty) ages.get(skuId)!.push({ days: maxAge, qty })
  return ages
}

/** The conditions of a report, whose lists are sent as texts. */
function conditions({ input, ...request }: Request) {
  const asked = anyCase(input.queryCondition ?? {})
  const stockIds = String(asked.stock_id ?? '')
    .split(',')
    .filter(Boolean)
    .map(Number)
  return { asked, places: stockIds.length ? stocksAsked({ ...request, input: { stockIds } }) : [] }
}

/** The pieces by ranges of days. The last range has no end. */
export const stockAges = {
  rows(request: Request) {
    const { asked, places } = conditions(request)
    const { sku } = catalogue(request.world)
    const [count, width] = [Number(asked.count), Number(asked.mz_count)]
    const rows = places
      .flatMap((place) =>
        [...agesIn(request.world, place.id)].map(([skuId, ages]) => ({ place, sku: sku(skuId), ages })),
      )
      .filter((row) => isStockItem(row.sku))
    if (Number(asked.tj_type) === 1)
      rows.sort((one, other) => one.sku.skuId - other.sku.skuId || one.place.id - other.place.id)
    const { items } = paged(rows, request.input)
    const data = items.map((row) => {
      const ranges = Array.from({ length: count }, (_, index) =>
        row.ages
          .filter(({ days }) => Math.min(count - 1, Math.floor((days - 1) / width)) === index)
          .reduce((sum, { qty }) => sum + qty, 0),
      )
      return {
        barcode: row.sku.barcode,
        ou_name: request.world.group.ouName,
        stock_name: row.place.stockName,
        qty: ranges.reduce((sum, qty) => sum + qty, 0),
        ...Object.fromEntries(ranges.slice(0, 10).map((qty, index) => [`qty${'abcdefghij'[index]}`, qty])),
        num: rows.length,
      }
    })
    return { data }
  },
  totals: () => ({}),
}

type Split = (sku: Sku, place: Stock) => string
/** The groupings of the stock, each with the field for its name. */
const splits: Record<number, (valueId: number) => [field: string, of: Split]> = {
  1: () => ['stock_name', (_sku, place) => place.stockName],
  2: () => ['brand_name', (sku) => sku.brandName],
  3: () => ['category_name', (sku) => sku.categoryName],
  4: (valueId) => ['property_value_name', properties.find(({ id }) => id === valueId)?.skuValue ?? (() => '')],
  5: (valueId) => ['spec_value_name', (sku) => (valueId === 1 ? sku.colorName : sku.sizeName)],
}

/** The whole stock, and the stock by one grouping, largest first. */
export const stockStructure = {
  rows(request: Request) {
    const { asked, places } = conditions(request)
    const { sku } = catalogue(request.world)
    const [field, nameOf] = splits[Number(asked.p_type)](Number(asked.p_value_id))
    const stockRows = places.flatMap((place) =>
      [...stockAt(request.world, place.id)]
        .filter(([skuId, qty]) => qty && isStockItem(sku(skuId)))
        .map(([skuId, qty]) => ({ place, sku: sku(skuId), qty })),
    )
    const sums = (rows: typeof stockRows) => ({
      inv_qty: rows.reduce((sum, { qty }) => sum + qty, 0),
      product_qty: new Set(rows.map((row) => row.sku.productId)).size,
      sku_qty: new Set(rows.map((row) => row.sku.skuId)).size,
      retail_amount: money(rows.reduce((sum, row) => sum + row.qty * row.sku.retailPrice, 0)),
    })
    const names = [...new Set(stockRows.map((row) => nameOf(row.sku, row.place)))]
    const ranking = names
      .map((name) => ({
        [field]: name || '未指定',
        ...sums(stockRows.filter((row) => nameOf(row.sku, row.place) === name)),
      }))
      .sort((one, other) => Number(other.inv_qty) - Number(one.inv_qty))
    return {
      data: stockRows.length ? [sums(stockRows), ...ranking].slice(0, Number(request.input.maxResultCount)) : [],
    }
  },
  totals: () => ({}),
}
