import type { Fields } from '../service'
import type { World } from '../world'
import { pictureOf } from '../world/goodsPictures'
import { catalogue } from '../world/catalogue'
import { specs, type Sku } from '../world/goods'
import type { Account } from '../world/people'
import { fitting, from, like, until, type Rule } from './list'
import { isKeptFrom } from './rights'
import { stock } from './stock'

const oneOf =
  (field: keyof Sku): Rule<Sku> =>
  (sku, wanted) =>
    [wanted].flat().map(Number).includes(Number(sku[field]))

/** Goods that one of these organisations has. */
export const ofOu: Rule<Pick<Sku, 'ouIds'>> = (sku, ous) =>
  [ous].flat().some((ouId) => sku.ouIds.includes(Number(ouId)))

/** The SKUs that fit a query. */
export function asked(world: World, input: Fields): Sku[] {
  const { skus } = catalogue(world)
  // -1, null and '' mean every status.
  const status = input.status === undefined || input.status === null || input.status === '' ? -1 : Number(input.status)
  const ofStatus = status < 0 ? skus : skus.filter((sku) => sku.status === status)
  return fitting(ofStatus, input, {
    searchKey: like('barcode', 'barcode1', 'skuCode', 'productCode', 'productName'),
    barCode: like('barcode'),
    skuCode: like('skuCode'),
    productCode: like('productCode'),
    productName: like('productName'),
    productId: oneOf('productId'),
    productIds: oneOf('productId'),
    skuId: oneOf('skuId'),
    skuIds: oneOf('skuId'),
    modifiedDateStart: from('modifiedTime'),
    modifiedDateEnd: (sku, end) => !sku.modifiedTime || until('modifiedTime')(sku, end),
    excludeSkuIds: (sku, ids) => !oneOf('skuId')(sku, ids),
    brandId: oneOf('brandId'),
    categoryId: oneOf('categoryId'),
    ouId: ofOu,
    andOuIdList: (sku, ous) => [ous].flat().every((ouId) => sku.ouIds.includes(Number(ouId))),
  })
}

/** The value that a SKU has for each specification, such as its colour, and the names of these specifications. */
export const specsOf = ({ specValues }: Sku) =>
  specValues.map((value) => {
    const { specCode = '', specName = '' } = specs.find(({ id }) => id === value.specId) ?? {}
    return { ...value, specId_SpecCode: specCode, specId_SpecName: specName }
  })

/** Goods as the user chooses them: suppliers see neither prices nor stock of a shop. */
export function asSeenBy<Row extends { retailPrice?: number; invQty?: number }>(user: Account, row: Row) {
  if (!isKeptFrom(user, 'RetailPrice')) return row
  const { retailPrice: _price, invQty: _stock, ...rest } = row
  return rest
}

/**
 * A SKU as its list answers it, with the stock of the named warehouse, and with colour and size if the request wants
 * them. Costs are left out, because only the office may see them.
 */
export function productRow(world: World, { saved: _saved, ...sku }: Sku, input: Fields) {
  const row = {
    ...sku,
    isServiceCategory: sku.serviceProductEnabled,
    ...(input.isContainsSpecValueDtl && { skuSpecValue_GrandTable: specsOf(sku) }),
    ...((input.isContainsImage || input.isContansMainPicture) && { mainPicture: pictureOf(sku.productId) }),
  }
  const stockId = Number(input.stockId || input.outStockId)
  return stockId ? { ...row, invQty: stock(world).qty(stockId, sku.skuId) } : row
}
