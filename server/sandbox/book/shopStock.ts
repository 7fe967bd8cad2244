import { transferIn, transferOut } from '../bills/transfer'
import { total } from '../engine/views'
import { isStockItem } from '../inventory/requestedStocks'
import { movesIn, stockAt } from '../inventory/ledger'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import type { Branch } from '../world/branches'
import type { Span } from './spans'
import { sumOf } from './sums'

/**
 * The pieces of each SKU in a shop at a moment. Shops with a till have the stock of their warehouse. The
 * others get a delivery each morning for what the day will sell, so that their stock stays the same.
 */
export function shelf(world: World, shop: Branch, at = Date.now()) {
  const pieces = stockAt(world, shop.stockId, at)
  return catalogue(world)
    .skus.filter((sku) => isStockItem(sku) && pieces.has(sku.skuId))
    .map((sku) => ({ sku, qty: pieces.get(sku.skuId)! }))
}

/** The stock of a shop at the end of a period, and the changes in it. `dataType` 1 has no bills. */
export function inventorySurvey(world: World, shop: Branch, span: Span) {
  const sums = sumOf(world, { shops: [shop], ...span })
  const moves = movesIn(world, shop.stockId, span)
  const figuresOfMoves = (kind: string) => {
    const movesOfKind = moves.filter(({ by }) => by.kind === kind)
    return {
      billCount: new Set(movesOfKind.map(({ by }) => by.billCode)).size,
      qty: Math.abs(total(movesOfKind, 'qty')),
    }
  }
  const row = (name: string, language: string, dataType: number, figures: { billCount?: number; qty: number }) => ({
    name,
    language,
    dataType,
    billCount: 0,
    ...figures,
  })
  return [
    row('库存', 'Inventory', 1, { qty: total(shelf(world, shop, Math.min(span.until, Date.now())), 'qty') }),
    row('销售', 'salesOut', 2, { billCount: sums.bills, qty: sums.qty + sums.returnQty }),
    row('退货', 'returnGoods', 2, { billCount: sums.returnBills, qty: sums.returnQty }),
    row('到货', 'deliveries', 2, figuresOfMoves('purchaseStockIn')),
    row('调拨入库', 'transferReceipt', 2, figuresOfMoves(transferIn.pageKey)),
    row('调拨出库', 'transferOutOfStock', 2, figuresOfMoves(transferOut.pageKey)),
  ]
}
