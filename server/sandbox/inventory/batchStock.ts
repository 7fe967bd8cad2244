import { batchesOf } from '../engine/batches'
import { owns } from '../engine/ownership'
import { stock } from '../engine/stock'
import { goodsOf } from '../engine/views'
import type { Request } from '../service'
import { goods } from '../world/goods'
import { stocks } from '../world/stocks'

/** What the user's warehouses have of every batch, sorted by expiry date. */
export function batchStock(request: Pick<Request, 'user' | 'world'>) {
  const { world } = request
  // Any warehouse may have any batch, because transfers move batches.
  const batchSkuIds = [...new Set(goods(world).batches.map(({ skuId }) => skuId))]
  return stocks(world)
    .map(({ id, ouId }) => ({
      id,
      batches: batchSkuIds.flatMap((skuId) => batchesOf(world, skuId, id).map((batch) => ({ ...batch, ouId }))),
    }))
    .filter(({ id, batches }) => batches.length && owns(request, { stockId: id }))
    .flatMap(({ batches }) => batches)
    .map((batch) => ({
      ...goodsOf(world, batch),
      ...batch,
      id: `${batch.stockId}/${batch.skuId}/${batch.batchNo}`,
      nowQty: stock(world).qty(batch.stockId, batch.skuId, batch),
    }))
    .filter(({ nowQty }) => nowQty)
    .sort((one, other) => one.expirationDate.localeCompare(other.expirationDate))
}
type Row = ReturnType<typeof batchStock>[number]

/** Before the holidays each warehouse should have so many pieces. */
const safetyStockByProduct: Record<string, number> = { 护手霜礼盒: 20 }

/** The warnings, by the number in their message. The report then shows only the rows of that warning. */
export const warnings: {
  billNo: number
  billName: string
  findRows: (rows: Row[]) => Row[]
  messageFor: (rows: Row[]) => string
}[] = [
  {
    billNo: 1,
    billName: '库存低于安全库存',
    findRows: (rows) =>
      rows.filter(({ productName, stockId, skuId }) => {
        const own = rows.filter((row) => row.stockId === stockId && row.skuId === skuId)
        return own.reduce((sum, { nowQty }) => sum + nowQty, 0) < (safetyStockByProduct[productName] ?? 0)
      }),
    messageFor: ([{ productName }]) => `<p><b>${productName}</b>的库存低于安全库存，请及时要货。</p>`,
  },
  {
    billNo: 2,
    billName: '最先到期的批次',
    findRows: (rows) => rows.filter(({ expirationDate }) => expirationDate === rows[0].expirationDate),
    messageFor: ([{ batchNo }]) => `<p>批次 <b>${batchNo}</b> 最先到期，请先卖出。</p>`,
  },
]
