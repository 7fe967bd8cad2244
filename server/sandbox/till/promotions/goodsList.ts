import { stock } from '../../engine/stock'
import type { World } from '../../world'
import { catalogue } from '../../world/catalogue'
import type { Sku } from '../../world/goods'
import { tillGoods } from '../goods'
import { promotionOf } from './activities'

/** A SKU in the list of a promotion's goods, as the shop at the main street has it. */
export function listedSku(world: World, sku: Sku, payamount?: number) {
  const { productUrl } = tillGoods(sku)
  return {
    productId: sku.productId,
    productCode: sku.productCode,
    productName: sku.productName,
    skuId: sku.skuId,
    skuCode: sku.skuCode,
    specName: sku.specName,
    barcode: sku.barcode,
    retailPrice: sku.retailPrice,
    pictureUrl: productUrl,
    uniqueMgt: sku.uniqueMgt,
    isSoldout: false,
    invQtySoldout: 0,
    listingDate: '',
    invQty: stock(world).qty(21, sku.skuId),
    payamount,
  }
}

const skusOf = (world: World, productId: number) => catalogue(world).skus.filter((sku) => sku.productId === productId)

export const goodsOf = (world: World, activityId: unknown) =>
  (promotionOf(world, activityId)?.productIds ?? [])
    .flatMap((id) => skusOf(world, id))
    .map((sku) => listedSku(world, sku))

/** Products that may be bought at a special price with goods of a promotion. */
export const exchangeGoods = (world: World, activityId: unknown) =>
  (promotionOf(world, activityId)?.exchange ?? []).flatMap(({ productId, price }) =>
    skusOf(world, productId).map((sku) => listedSku(world, sku, price)),
  )
