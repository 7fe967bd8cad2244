import { shopsAsked } from '../../book/requestedShops'
import { goodsAsked } from '../../inventory/requestedStocks'
import { paged, refuse, service } from '../../service'
import { pictureOf } from '../../world/goodsPictures'
import { salePrices } from '../../wholesale/prices'

export default service(['Report'], {
  /** The purchase and sales prices of a shop. */
  GetAll(request) {
    const { input, world } = request
    if (!Number(input.shopId) || !shopsAsked(request).length) refuse('请选择店铺')
    const code = String(input.searchCode ?? '').trim()
    const products = new Map(
      (code ? goodsAsked(world, { barAndSkuList: [code] }) : []).map((sku) => [sku.productId, sku]),
    )
    return paged(
      [...products.values()].map((sku) => ({
        mainPrice: pictureOf(sku.productId),
        productName: sku.productName,
        productCode: sku.productCode,
        supperPrice: salePrices(world, sku.skuId, 1).wholePrice || null,
        retailPrice: sku.retailPrice,
      })),
      input,
    )
  },
})
