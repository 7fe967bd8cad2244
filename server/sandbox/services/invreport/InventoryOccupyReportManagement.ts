import { locationsOf } from '../../bills/storage'
import { pageOf } from '../../engine/list'
import { stock } from '../../engine/stock'
import { goodsOf, stockName, total } from '../../engine/views'
import { booked } from '../../till/handovers'
import { service } from '../../service'
import { catalogue } from '../../world/catalogue'
import { stocks } from '../../world/stocks'

export default service({
  /** What a shop's next shift takes over: the goods of a warehouse, each with its colours and sizes. */
  ProductSuccession({ input, world }) {
    const asked = String(input.productCode ?? '').trim().toLowerCase()
    const rows = booked(world, Number(input.stockId)).filter(({ productCode }) => productCode.toLowerCase().includes(asked))
    return { totalCount: rows.length, items: rows.slice(Number(input.page), Number(input.page) + Number(input.pageSize)) }
  },
  /** What lies where: SKUs by barcode or code, in the warehouses that are asked for. */
  InvReoprt({ input, world }) {
    const { skus, withCode } = catalogue(world)
    const codes = ((input.barAndSkuList ?? []) as string[]).filter(Boolean)
    const wanted = codes.length ? codes.flatMap((code) => withCode(code) ?? skus.filter(({ productCode }) => productCode === code)) : skus
    const asked = [input.stockId ?? [], input.stockIds ?? []].flat().map(Number).filter(Boolean)
    const here = asked.length ? asked : stocks(world).map(({ id }) => id)
    const rows = here.flatMap((stockId) => wanted.map((sku) => ({ sku, stockId, nowQty: stock(world).qty(stockId, sku.skuId) })))
    const found = rows.filter(({ nowQty }) => nowQty || codes.length)
    const page = pageOf(found, input, ({ sku, stockId, nowQty }) => ({
      ...goodsOf(world, sku), id: `${stockId}/${sku.skuId}`, stockId, stockName: stockName(world, stockId), image: `goods/${sku.productId}`, nowQty, occupyQty: 0, availableQty: nowQty,
      transportQty: 0, retailAmount: nowQty * sku.retailPrice, storageLocation: locationsOf(world, sku.skuId, stockId).map(({ locationName }) => locationName).join(','), createdTime: new Date().toISOString(),
    }))
    return { pagedResultDtoList: page, totalDto: { nowQty: total(found, 'nowQty'), retailPricetotal: 0 } }
  },
})
