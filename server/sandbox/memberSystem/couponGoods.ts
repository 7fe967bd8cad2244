import { among, fitting, like, pageOf } from '../engine/list'
import type { Fields } from '../service'
import { ofSeason } from '../till/goodsList'
import { pictureOf } from '../world/goodsPictures'
import type { World } from '../world'
import { goods, type Sku } from '../world/goods'

/** The goods that can be given for a gift coupon: the cheap ones. */
export const gifts = (world: World) =>
  goods(world).skus.filter(({ retailPrice, uniqueMgt }) => retailPrice < 50 && !uniqueMgt)

/** The goods of an exchange coupon: one product in all colours and sizes. */
export const exchangeable = (world: World, productId?: number) =>
  goods(world).skus.filter((sku) => sku.productId === productId)

const rules = {
  productName: like('productName', 'productCode', 'barcode'),
  // Requests name goods without a barcode by the code of their SKU.
  barcode: (sku: Sku, asked: unknown) => among(sku.barcode ? 'barcode' : 'skuCode')(sku, asked),
  brandIdList: among('brandId'),
  categoryIdList: among('categoryId'),
  propertyList: (sku: Sku, asked: unknown) =>
    ofSeason(
      sku,
      (asked as { propertyValueCode: string }[]).map(({ propertyValueCode }) => propertyValueCode),
    ),
}

/** One page of a coupon's goods, with the price that is added to the coupon. */
export function couponGoods(skus: Sku[], input: Fields, extraAmount: number) {
  const { items, totalCount } = pageOf(fitting(skus, input, rules), input, (sku) => ({
    skuId: sku.skuId,
    skuCode: sku.skuCode,
    productId: sku.productId,
    productCode: sku.productCode,
    productName: sku.productName,
    specName: sku.specName,
    barcode: sku.barcode,
    uniqueMgt: sku.uniqueMgt,
    pictureUrl: pictureOf(sku.productId),
    retailPrice: sku.retailPrice,
    extraAmount,
  }))
  return { data: items, totalCount }
}
