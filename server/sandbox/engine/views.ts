import { anyCase, type Fields } from '../service'
import { placeName } from '../world/machines'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { stocks } from '../world/stocks'
import type { Line } from './kind'
import { like, pageOf } from './list'

export const stockName = (world: World, id: unknown) =>
  stocks(world).find((stock) => stock.id === Number(id))?.stockName ?? placeName(world, id) ?? ''

/** Sizes that share a row on printed bills. */
const sizeGroupOf = (size: string) => (size === '均码' ? size : /^\d/.test(size) ? '数字码' : '字母码')

/** The goods of a line, under the names that the pages of bills use. */
export function goodsOf(world: World, { skuId }: Pick<Line, 'skuId'>) {
  const sku = catalogue(world).sku(skuId)
  return {
    skuId: sku.skuId,
    skuCode: sku.skuCode,
    barcode: sku.barcode,
    barCode: sku.barcode,
    skuName: sku.skuName,
    productId: sku.productId,
    productCode: sku.productCode,
    productName: sku.productName,
    retailPrice: sku.retailPrice,
    spec: sku.specName,
    specValueName: sku.specName,
    specName: sku.specName,
    size: sku.sizeName,
    colorName: sku.colorName,
    basSpecgroupId_SpecgroupName: sizeGroupOf(sku.sizeName),
    unitId: sku.unitId,
    unitId_UnitName: sku.unitName,
    unitName: sku.unitName,
    brandId: sku.brandId,
    brandName: sku.brandName,
    categoryId: sku.categoryId,
    uniqueMgt: sku.uniqueMgt,
    lotMgt: sku.lotMgt,
    validityMgt: sku.validityMgt,
    validDays: sku.validDays,
  }
}

/** Rounded to cents, since sums of decimals are not exact. */
export const money = (value: number) => Math.round(value * 100) / 100

export const total = (rows: Fields[], field: string) =>
  money(rows.reduce((sum, row) => sum + Number(row[field] ?? 0), 0))

/** One page of lines as the bills' own calls answer it. Only its lines are written out. */
export function linePage<Shown>(
  world: World,
  lines: Line[],
  input: Fields,
  show: (line: Line) => Shown,
  totalDto: Fields,
) {
  const { productCode, productName } = input
  const searchText = input.productOrSku || input.skuOrBarcode || input.skuInfo || input.searchSku
  const { sku } = catalogue(world)
  const fits = like('barcode', 'skuCode', 'productCode', 'productName')
  const found = lines.filter(
    ({ skuId }) =>
      (!searchText || fits(sku(skuId), searchText)) &&
      (!productCode || like('productCode')(sku(skuId), productCode)) &&
      (!productName || like('productName')(sku(skuId), productName)),
  )
  return { pagedResultDtoList: pageOf(found, anyCase({ maxResultCount: 50, ...input }), show), totalDto }
}
