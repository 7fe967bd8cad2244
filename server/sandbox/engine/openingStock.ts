import type { World } from '../world'
import { goods } from '../world/goods'
import type { Move } from './moves'

const centralStock = 20
const shopStocks = [21, 22, 23]

/**
 * The stock of each warehouse when the sandbox starts. The central warehouse has plenty of most SKUs, but only two
 * pieces of every seventh, beginning with the second. Shops have a handful, sometimes none, but always some of the
 * first two sizes, which newcomers try.
 */
export function openingStock(world: Pick<World, 'keep'>): Move[] {
  const { skus, uniqueCodes, batches } = goods(world)
  return skus.flatMap((sku, index): Move[] => {
    const makeMove = (stockId: number, qty: number, batchNo = '', codes: string[] = []) => ({
      stockId,
      skuId: sku.skuId,
      batchNo,
      qty,
      codes,
    })
    if (sku.serviceProductEnabled || sku.isCombine) return []
    if (sku.uniqueMgt) {
      const codesInStock = uniqueCodes.filter((code) => code.skuId === sku.skuId && code.inventoryStatus === 2)
      return codesInStock.map((code) => makeMove(code.stockId, 1, '', [code.productUniqueCode]))
    }
    if (sku.lotMgt) {
      const skuBatches = batches.filter((batch) => batch.skuId === sku.skuId)
      return skuBatches.map((batch) => makeMove(batch.stockId, batch.stockId === centralStock ? 30 : 6, batch.batchNo))
    }
    const maySellOut = skus[index - 2]?.productId === sku.productId
    return [
      makeMove(centralStock, index % 7 === 1 ? 2 : 30 + ((index * 17) % 50)),
      ...shopStocks.map((stockId, shop) => makeMove(stockId, (index * 5 + shop * 3) % 9 || (maySellOut ? 0 : 6))),
    ]
  })
}
