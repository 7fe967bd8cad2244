import { dayOf } from '../world/clock'
import { famousCoatId, range } from '../book/goods'
import { billCodeOf, salesOf } from '../book/sales'
import { branches, type Branch } from '../world/branches'
import type { Span } from '../book/spans'
import { deliveredTo } from '../engine/movedBy'
import { stock } from '../engine/stock'
import type { Moved } from '../engine/moves'
import type { World } from '../world'
import { pastMoves } from './pastMoves'

/** The shop in which the famous coat is sold out. */
const soldOutIn = 22
/** Shops without a till have the same stock each morning, sometimes hardly a piece. */
const usualQty = ({ id, size, areaId }: Branch, productId: number, index: number) =>
  areaId === soldOutIn && productId === famousCoatId ? 0 : size ? (index * 5 + id * 3) % 9 : 20
const hasStock = (world: World, stockId: number) =>
  !branches(world).some((shop) => shop.stockId === stockId) || world.shops.some((shop) => shop.stockId === stockId)

/** The moves of a day that follow from the book of sales. Each morning delivers what will be sold; returns go to the supplier. */
function movesOfDay(world: World, shop: Branch, day: number): Moved[] {
  const { stockId } = shop
  const moves: Moved[] = []
  const deliveriesBySku = new Map<number, Moved>()
  for (const sale of salesOf(world, shop, day)) {
    // Sales from the tills are skipped, because they have moved the stock themselves.
    if (sale.order) continue
    const by = { billCode: billCodeOf(sale), kind: 'till' }
    for (const { sku, qty } of sale.lines) {
      const move = { stockId, skuId: sku.skuId, batchNo: '', codes: [] }
      moves.push({ ...move, qty: -qty, time: sale.at, by })
      if (qty < 0)
        moves.push({
          ...move,
          qty,
          time: sale.at,
          by: { billCode: by.billCode.replace('XS', 'TC'), kind: 'purchaseStockOut', partner: sku.supplierName },
        })
      else {
        const delivered = deliveriesBySku.get(sku.skuId)
        const { at, by: delivery } = deliveredTo(stockId, sale.at)
        if (delivered) delivered.qty += qty
        else deliveriesBySku.set(sku.skuId, { ...move, qty, time: at, by: { ...delivery, partner: sku.supplierName } })
      }
    }
  }
  return [...deliveriesBySku.values(), ...moves]
}

/** All moves of a warehouse in a period, in order. Each names its bill. */
export function movesIn(world: World, stockId: number, { from, until }: Span): Moved[] {
  const shop = branches(world).find((branch) => branch.stockId === stockId)
  const recordedMoves = [...pastMoves(world), ...stock(world).journal].filter((move) => move.stockId === stockId)
  const lastDay = dayOf(Math.min(until, Date.now()))
  const bookMoves = shop
    ? Array.from({ length: Math.max(0, lastDay - dayOf(from) + 1) }, (_, index) =>
        movesOfDay(world, shop, dayOf(from) + index),
      ).flat()
    : []
  return [...recordedMoves, ...bookMoves]
    .filter(({ time }) => time >= from && time <= until)
    .sort((one, other) => one.time - other.time)
}

/** The stock of a warehouse at a moment: today's stock without the moves since then. */
export function stockAt(world: World, stockId: number, at = Date.now()): Map<number, number> {
  const shop = branches(world).find((branch) => branch.stockId === stockId)
  const pieces = hasStock(world, stockId)
    ? stock(world).qtyBySku(stockId)
    : new Map(range(world).map(({ skuId, productId }, index) => [skuId, usualQty(shop!, productId, index)]))
  for (const move of at < Date.now() ? [...pastMoves(world), ...stock(world).journal] : []) {
    if (move.stockId === stockId && move.time > at) pieces.set(move.skuId, (pieces.get(move.skuId) ?? 0) - move.qty)
  }
  return pieces
}
