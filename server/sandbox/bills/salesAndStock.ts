import { branches } from '../world/branches'
import { sumsBy } from '../book/sums'
import { pageOf } from '../engine/list'
import { owns, ownBill } from '../engine/ownership'
import { stock } from '../engine/stock'
import { goodsOf } from '../engine/views'
import { refuse, type Request } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { request } from './transfer'

/** What the shops of a warehouse have sold of each SKU in 30 days. */
function soldFrom(world: World, stockId: number) {
  const until = Date.now()
  const shops = branches(world).filter((shop) => shop.stockId === stockId)
  return sumsBy(world, { shops, from: until - 30 * 86_400_000, until }, (_sale, { sku }) => sku.skuId)
}

/** Sales and stock of two warehouses by product. The best sellers of the receiving one come first. */
export function salesAndStock(apiRequest: Pick<Request, 'input' | 'user' | 'world'>) {
  const { input, world } = apiRequest
  if (!owns(apiRequest, { stockId: [input.outStockId, input.inStockId] })) refuse('您没有该仓库的权限')
  const [outStockId, inStockId] = [Number(input.outStockId), Number(input.inStockId)]
  const [outSales, inSales] = [soldFrom(world, outStockId), soldFrom(world, inStockId)]
  const requestedLines = Number(input.billId) ? ownBill(apiRequest, request, input.billId).lines : []
  const searchText = String(input.productCodeOrProductName ?? '')
    .trim()
    .toLowerCase()
  const qtyIn = (stockId: number, skuId: number) => stock(world).qty(stockId, skuId)

  const products = new Map<
    number,
    { productId: number; productCode: string; productName: string; skuIds: number[]; sold: number }
  >()
  for (const { skuId, productId, productCode, productName } of catalogue(world).skus) {
    if (searchText && !`${productCode} ${productName}`.toLowerCase().includes(searchText)) continue
    if (!qtyIn(outStockId, skuId) && !qtyIn(inStockId, skuId)) continue
    const product = products.get(productId) ?? { productId, productCode, productName, skuIds: [], sold: 0 }
    product.skuIds.push(skuId)
    product.sold += inSales.get(skuId)?.qty ?? 0
    products.set(productId, product)
  }
  const rows = [...products.values()].sort((one, other) => other.sold - one.sold || one.productId - other.productId)
  return pageOf(rows, input, ({ skuIds, sold: _sold, ...product }) => ({
    ...product,
    skuList: skuIds.map((skuId) => ({
      ...goodsOf(world, { skuId }),
      outInvQty: qtyIn(outStockId, skuId),
      inInvQty: qtyIn(inStockId, skuId),
      outSalesQty: outSales.get(skuId)?.qty ?? 0,
      inSalesQty: inSales.get(skuId)?.qty ?? 0,
      reqQty: requestedLines.reduce((sum, line) => (line.skuId === skuId ? sum + Number(line.qty) : sum), 0),
    })),
  }))
}
