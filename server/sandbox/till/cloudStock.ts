import { hasBatches } from '../engine/codes'
import { stock } from '../engine/stock'
import type { Move } from '../engine/moves'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { goods } from '../world/goods'

/** All shops sell each other's stock. */
export const schemeOf = (world: World, shopId: number) => {
  const shop = world.shops.find(({ id }) => id === shopId)
  return shop
    ? {
        groupId: 1,
        id: 1,
        invShareTemplateId: 1,
        isDeleted: false,
        ouId: world.group.ouId,
        orderThreshold: 0,
        shopId,
        stockId: shop.stockId,
        tacticId: 61,
      }
    : null
}
export const cloudShops = (world: World) =>
  world.shops.map(({ id, shopName, stockId }) => ({ shopId: id, shopName, stockId }))

const otherStockIds = (world: World, stockId: number) =>
  world.shops.map((shop) => shop.stockId).filter((id) => id !== stockId)

/** The stock of these goods in several warehouses together. Goods that none has are left out. */
function rows(world: World, requestedGoods: Fields[], stockIds: number[]) {
  const sum = (skuId: number) => stockIds.reduce((all, id) => all + stock(world).qty(id, skuId), 0)
  return requestedGoods
    .map(({ skuId }) => ({ skuId: Number(skuId), soureSkuId: 0, qty: sum(Number(skuId)) }))
    .filter(({ qty }) => qty > 0)
}
export const stockOfShops = (world: World, input: Fields) => ({
  cloudStockProductDateList: rows(world, input.cloudProductList, (input.stockIds as unknown[]).map(Number)),
})
/** The rows of this answer don't say which SKU they are for. */
export const stockOfOthers = (world: World, input: Fields) => ({
  cloudStockProductDateList: rows(world, input.cloudProductList, otherStockIds(world, Number(input.stockIds[0]))).map(
    ({ skuId: _skuId, ...row }) => row,
  ),
})

/** Pieces of one batch, with their codes, from a warehouse that has them. */
export function piecesFrom(world: World, stockId: number, skuId: number, wantedQty: number): Move[] {
  const { uniqueMgt } = catalogue(world).sku(skuId)
  const batches = hasBatches(world, skuId)
    ? goods(world)
        .batches.filter((batch) => batch.skuId === skuId && batch.stockId === stockId)
        .map(({ batchNo }) => batchNo)
    : ['']
  const codes = uniqueMgt
    ? goods(world)
        .uniqueCodes.filter((code) => code.skuId === skuId && code.stockId === stockId && code.inventoryStatus === 2)
        .map((code) => code.productUniqueCode)
    : []
  return batches.flatMap((batchNo) => {
    const qty = Math.min(wantedQty, stock(world).qty(stockId, skuId, { batchNo }))
    wantedQty -= Math.max(0, qty)
    return qty > 0 ? [{ stockId, skuId, batchNo, qty: -qty, codes: codes.splice(0, qty) }] : []
  })
}

/** Takes what a customer has bought from the shop where it is fetched, or from whichever other shops have it. */
export function movesOfCloud(world: World, order: Fields, lines: Fields[]): Move[] {
  const pickUpStockId = Number(order.consigneeList?.[0]?.selfStock)
  const qtyBySku = new Map<number, number>()
  for (const { skuId, qty } of lines) qtyBySku.set(Number(skuId), (qtyBySku.get(Number(skuId)) ?? 0) + Number(qty))
  return [...qtyBySku].flatMap(([skuId, qty]) => {
    const moves: Move[] = []
    for (const stockId of pickUpStockId ? [pickUpStockId] : otherStockIds(world, Number(order.stockID))) {
      const newMoves = qty > 0 ? piecesFrom(world, stockId, skuId, qty) : []
      qty += newMoves.reduce((sum, move) => sum + move.qty, 0)
      moves.push(...newMoves)
    }
    return qty > 0
      ? refuse(`${catalogue(world).sku(skuId).productName} ${pickUpStockId ? '自提店铺' : '云仓'}库存不足`)
      : moves
  })
}

/** The lines with the batch and the codes of what was packed for them, so that the goods can be returned. */
export function packed(world: World, lines: Fields[], moves: Move[]): Fields[] {
  const codesBySku = new Map<number, string[]>()
  for (const move of moves) codesBySku.set(move.skuId, [...(codesBySku.get(move.skuId) ?? []), ...move.codes])
  return lines.map((line) => {
    const { skuId, lotMgt, uniqueMgt } = catalogue(world).sku(line.skuId)
    return {
      ...line,
      ...(lotMgt && !line.batchNo && { batchNo: moves.find((move) => move.skuId === skuId)?.batchNo ?? '' }),
      ...(uniqueMgt && {
        sdPosOrderUniqueDto: codesBySku
          .get(skuId)
          ?.splice(0, Number(line.qty))
          .map((productUniqueCode) => ({ productUniqueCode })),
      }),
    }
  })
}

export const postageOf = (order: Fields) => Number(order.consigneeList?.[0]?.posTage) || 0
