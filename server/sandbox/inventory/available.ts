import { locationsOf } from '../bills/storageLocations'
import { transferOut } from '../bills/transfer'
import { billsOf } from '../engine/bills'
import { pageOf } from '../engine/list'
import { stock } from '../engine/stock'
import { goodsOf, money, total } from '../engine/views'
import { specValueBook } from '../masterData/dictionaries'
import type { Method, Request } from '../service'
import { pictureOf } from '../world/goodsPictures'
import { heldQty } from '../till/holds'
import type { World } from '../world'
import type { Sku } from '../world/goods'
import { grouped } from './grouped'
import { goodsAsked, isOwnStock, mayLookInto, stocksAsked } from './requestedStocks'

/** Goods that were sent to a warehouse and haven't arrived. */
export function onTheWay(world: World) {
  const pieces = new Map<string, number>()
  for (const bill of billsOf(world, transferOut)) {
    if (bill.outBillStatus !== 4 || bill.inBillStatus === 4) continue
    for (const { skuId, outQty = 0 } of bill.lines)
      pieces.set(`${bill.inStockId}/${skuId}`, (pieces.get(`${bill.inStockId}/${skuId}`) ?? 0) + outQty)
  }
  return (stockId: number, skuId: number) => pieces.get(`${stockId}/${skuId}`) ?? 0
}

function stockRows(
  request: Request,
  mayRead: typeof isOwnStock | typeof mayLookInto,
  /** Goods on the way count as available, because a shop may already request them. */
  qtyOnTheWay: ReturnType<typeof onTheWay> = () => 0,
) {
  const { input, world } = request
  const places = stocksAsked(request, mayRead)
  const rows = goodsAsked(world, input).flatMap((sku) =>
    places.map((place) => ({ sku, place, nowQty: stock(world).qty(place.id, sku.skuId) })),
  )
  // Goods that are out of stock are listed if the request names their code, unless it excludes them.
  const isNamed = !!(input.barAndSkuList ?? []).length && input.isZeroInventory !== false
  return rows.filter(({ sku, place, nowQty }) => nowQty || isNamed || qtyOnTheWay(place.id, sku.skuId))
}
const amountOf = (rows: ReturnType<typeof stockRows>) =>
  money(rows.reduce((sum, { sku, nowQty }) => sum + sku.retailPrice * nowQty, 0))

/** The stock, with a row for each SKU and warehouse. */
export const stockLines: Method = (request) => {
  const { input, world } = request
  const qtyOnTheWay = onTheWay(world)
  const rows = stockRows(request, mayLookInto, qtyOnTheWay)
  const page = pageOf(rows, input, ({ sku, place, nowQty }) => {
    const occupyQty = heldQty(world, { skuId: sku.skuId, stockId: place.id })
    return {
      ...goodsOf(world, sku),
      id: `${place.id}/${sku.skuId}`,
      stockId: place.id,
      stockName: place.stockName,
      image: pictureOf(sku.productId),
      nowQty,
      occupyQty,
      availableQty: nowQty - occupyQty,
      transportQty: qtyOnTheWay(place.id, sku.skuId),
      retailAmount: money(nowQty * sku.retailPrice),
      storageLocation: locationsOf(world, sku.skuId, place.id)
        .map(({ locationName }) => locationName)
        .join(','),
      createdTime: new Date().toISOString(),
    }
  })
  return { pagedResultDtoList: page, totalDto: { nowQty: total(rows, 'nowQty'), retailPricetotal: amountOf(rows) } }
}

/** Available stock with a row for each product, and its SKUs in it. */
export const stockByGoods: Method = (request) => {
  const { input, world } = request
  const products = grouped(stockRows(request, isOwnStock), ({ sku }) => sku.productId)
  const codeOf = ({ colorName }: Sku) =>
    specValueBook.rows(world).find(({ specValueName }) => specValueName === colorName)?.specValueCode ?? colorName
  const page = pageOf([...products.values()], input, (rows) => {
    const [{ sku }] = rows
    const colours = [...grouped(rows, (row) => row.sku.colorName)]
    return {
      id: sku.productId,
      productId: sku.productId,
      productCode: sku.productCode,
      productName: sku.productName,
      image: pictureOf(sku.productId),
      retailPrice: sku.retailPrice,
      createdTime: new Date().toISOString(),
      invByProductColorDtos: colours.map(([, colourRows]) => ({
        colorCode: codeOf(colourRows[0].sku),
        invByProductSizes: colourRows.map((row) => ({ size: row.sku.sizeName, nowQty: row.nowQty })),
      })),
    }
  })
  return { pagedResultDtoList: page }
}

export const stockTotals: Method = (request) => {
  const rows = stockRows(request, isOwnStock)
  return { total: { nowQtyTotal: total(rows, 'nowQty'), retailAmountTotal: amountOf(rows) } }
}
