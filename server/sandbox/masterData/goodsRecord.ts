import { costOf } from '../book/goods'
import { specsOf } from '../engine/products'
import type { Fields } from '../service'
import type { World } from '../world'
import { specs, wholePriceOf, type Sku, type SpecValue } from '../world/goods'
import { firstSkuOf, savedGoods, skusOf } from './savedGoods'
import { wholesaleUnit } from './units'

/* A product as its page loads it: what was saved of it, or what follows from its SKUs where nobody has saved it yet. */

/** Prices of goods that were never saved. */
const usualPrices = ({ retailPrice, productId }: Sku) => ({
  purchasePrice: Math.round(retailPrice * 0.4),
  wholePrice: wholePriceOf({ retailPrice }),
  vipPrice: retailPrice,
  costPrice: costOf({ retailPrice, productId }) / 100,
})

const distinct = (values: SpecValue[]) => [...new Map(values.map((value) => [value.specValueId, value])).values()]

/** The specifications of goods, each with the values that they come in. */
export function specTable(world: World, productId: unknown): Fields[] {
  const sku = firstSkuOf(world, productId)
  const saved = savedGoods(world).get(sku.productId)?.productSpec_ChildTable
  if (saved) return saved as Fields[]
  const all = skusOf(world, productId).flatMap(({ specValues }) => specValues)
  return specs.flatMap(({ id, specName }) => {
    const productSpecValue_GrandTable = distinct(all.filter(({ specId }) => specId === id))
    return productSpecValue_GrandTable.length
      ? [{ id: sku.productId * 10 + id, specId: id, specName, basSpecgroupId: id, productSpecValue_GrandTable }]
      : []
  })
}

export function skuRows(world: World, productId: unknown) {
  return skusOf(world, productId).map((sku) => ({
    ...usualPrices(sku),
    discount: 1,
    barcode2: '',
    remark: '',
    skcCode: sku.productCode + (sku.specValues[0]?.specValueCode ?? ''),
    skcName: sku.productName,
    groupId: 1,
    isUse: true,
    ...sku.saved,
    id: sku.skuId,
    productId: sku.productId,
    unitId: sku.unitId,
    skuCode: sku.skuCode,
    skuName: sku.skuName,
    barcode: sku.barcode,
    barcode1: sku.barcode1,
    retailPrice: sku.retailPrice,
    status: (sku.saved?.status ?? 1) !== 0,
    skuSpecValue_GrandTable: specsOf(sku),
  }))
}

/** The demo's goods have one drawn picture. */
function drawnPictures(world: World, { productId }: Sku) {
  const [colours] = specTable(world, productId)
  return ((colours?.productSpecValue_GrandTable ?? []) as SpecValue[]).map((value, index) => ({
    ...value,
    specId_SpecName: colours.specName,
    productId,
    productPicture: index ? [] : [{ pictureUrl: `goods/${productId}.svg`, isMain: true }],
  }))
}

export function goodsRecord(world: World, productId: unknown) {
  const sku = firstSkuOf(world, productId)
  const savedFields = savedGoods(world).get(sku.productId)
  return {
    ...usualPrices(sku),
    ouId: world.group.ouId,
    retailPrice: sku.retailPrice,
    discount: 1,
    groupId: 1,
    costMethodId: 2,
    salePropertyId: 1,
    multiUnitEnabled: wholesaleUnit(sku).isInCartons,
    englishName: '',
    mnemonic: '',
    factoryProductCode: '',
    remark: '',
    uniqueMgt: sku.uniqueMgt,
    lotMgt: sku.lotMgt,
    validityMgt: sku.validityMgt,
    validDays: sku.validDays,
    serviceProductEnabled: sku.serviceProductEnabled,
    isCombine: sku.isCombine,
    supplierId: sku.supplierId,
    codingRuleId: 0,
    productPicture_ChildTable: savedFields ? undefined : drawnPictures(world, sku),
    ...savedFields,
    id: sku.productId,
    productId: sku.productId,
    productCode: sku.productCode,
    productName: sku.productName,
    categoryId: sku.categoryId,
    categoryName: sku.categoryName,
    brandId: sku.brandId,
    brandName: sku.brandName,
    unitId: sku.unitId,
    unitId_UnitName: sku.unitName,
    unitName: sku.unitName,
    ouId_OuName: savedFields?.ouName ?? world.group.ouName,
    status: Math.max(...skusOf(world, productId).map(({ status }) => status)),
    categoryId_CategoryName: sku.categoryName,
    brandId_BrandName: sku.brandName,
    saleDate: sku.saleDate,
  }
}
