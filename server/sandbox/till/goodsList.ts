import { among, fitting, like, pageOf, type Rule } from '../engine/list'
import type { Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import type { Sku } from '../world/goods'
import { saleDateOf } from './goods'
import { pictureOf } from '../world/goodsPictures'

/** The seasons by which the counter groups its goods. */
export const season = {
  propertyId: 1,
  propertyName: '适用季节',
  values: ['春季', '夏季', '秋季', '冬季'].map((name, index) => ({ code: `S${index + 1}`, name })),
}

/** Whether goods are for one of these seasons, by their codes. */
export const ofSeason: Rule<Sku> = (sku, codes) =>
  season.values.some(
    ({ code, name }) =>
      [codes].flat().includes(code) &&
      sku.basProductPropertyRpcDtos.some((property) => property.propertyValueName === name),
  )

const rules = {
  productNameOrCode: like('productName', 'productCode', 'skuCode', 'barcode', 'barcode1'),
  barCode: like('barcode'),
  brandID: among('brandId'),
  itemID: among('categoryId'),
  productIds: among('productId'),
  propertyValueCodeLst: ofSeason,
}

const findSkus = (world: World, input: Fields) =>
  fitting(
    catalogue(world).skus.filter((sku) => sku.status),
    input,
    rules,
  )

const row = ({
  productId,
  productCode,
  productName,
  retailPrice,
  uniqueMgt,
  validityMgt,
  brandId,
  categoryId,
}: Sku) => ({
  productId,
  productCode,
  productName,
  retailPrice,
  uniqueMgt,
  validityMgt,
  brandId,
  categoryId,
  pictureUrl: pictureOf(productId),
  saleDate: saleDateOf(productId),
})

/** What the shops sell, a row for each colour and size. */
export const skuPage = (world: World, input: Fields) =>
  pageOf(findSkus(world, input), input, (sku) => ({
    ...row(sku),
    skuId: sku.skuId,
    barcode: sku.barcode,
    specName: sku.specName,
  }))

/** What the shops sell, a row for each product. */
export const productPage = (world: World, input: Fields) =>
  pageOf([...new Map(findSkus(world, input).map((sku) => [sku.productId, sku])).values()], input, row)
