import { among, fitting, like, pageOf } from '../engine/list'
import type { Fields } from '../service'
import { ofSeason } from '../till/goodsList'
import { pictureOf } from '../world/goodsPictures'
import type { World } from '../world'
import { goods, type Sku } from '../world/goods'

/** What a gift coupon gives: the small things. */
export const gifts = (world: World) =>
  goods(world).skus.filter(({ retailPrice, uniqueMgt }) => retailPrice < 50 && !uniqueMgt)

/** What an exchange coupon stands for: one product in all its colours and sizes. */
export const exchangeable = (world: World, productId?: number) =>
  goods(world).skus.filter((sku) => sku.productId === productId)

const rules = {
  productName: like('productName', 'productCode', 'barcode'),
  barcode: among('barcode'),
  brandIdList: among('brandId'),
  categoryIdList: among('categoryId'),
  propertyList: (sku: Sku, asked: unknown) =>
    ofSeason(
      sku,
      (asked as { propertyValueCode: string }[]).map(({ propertyValueCode }) => propertyValueCode),
    ),
}

/** A page of a coupon's goods, and what each costs beside the coupon. */
export function couponGoods(skus: Sku[], input: Fields, extraAmount: number) {
  const { items, totalCount } = pageOf(fitting(skus, input, rules), input, (sku) => ({
    skuId: sku.skuId,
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
