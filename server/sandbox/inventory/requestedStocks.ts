import { properties } from '../bills/purchase/inquiries'
import { fitting, like, type Rule } from '../engine/list'
import { owns } from '../engine/ownership'
import { parameters } from '../engine/parameters'
import { specValueBook } from '../masterData/dictionaries'
import type { Access, Fields, Request } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { goods, type Sku } from '../world/goods'
import { stocks, type Stock } from '../world/stocks'

const ids = (value: unknown) => [value ?? []].flat().map(Number).filter(Boolean)

/** The user's warehouses: those of the user's shops or customers. The office has all, and a supplier none. */
export const isOwnStock = (request: Pick<Request, 'user' | 'world'>, { id }: Pick<Stock, 'id'>) =>
  owns(request, { stockId: id })

/** Whether the user may see a warehouse's stock: central ones are open to all, other shops' only if the chain allows it. */
export const mayLookInto = (request: Pick<Request, 'user' | 'world'>, place: Stock) =>
  !place.stockTypeId || isOwnStock(request, place) || ['1', '3'].includes(String(parameters(request.world).SD0008))

/** Access for users with one of these functions, if they may see the warehouses that the request names. */
export const ofStock = (...menus: string[]): Access => ({
  menus,
  record(request) {
    const asked = ids([request.input.stockIds ?? [], request.input.stockId ?? []].flat())
    const closed = stocks(request.world).filter((place) => asked.includes(place.id) && !mayLookInto(request, place))
    return closed.map(({ id }) => ({ stockId: id }))
  },
})

/** The requested warehouses that the user may see. If the request names none, all that the user may see. */
export function stocksAsked(
  request: Pick<Request, 'input' | 'user' | 'world'>,
  mayRead: typeof isOwnStock | typeof mayLookInto = isOwnStock,
): Stock[] {
  const { input, world } = request
  const asked = ids([input.stockIds ?? [], input.stockId ?? []].flat())
  return stocks(world).filter((place) => (!asked.length || asked.includes(place.id)) && mayRead(request, place))
}

const among =
  (field: 'categoryId' | 'brandId' | 'unitId'): Rule<Sku> =>
  (sku, wanted) =>
    ids(wanted).includes(sku[field])
const property = (propertyCode: string): Rule<Sku> => {
  const { skuValue } = properties.find((one) => one.propertyCode === propertyCode)!
  return (sku, wanted) => [wanted].flat().includes(skuValue(sku))
}

/** Filters by the colours and sizes that a request names. */
function specRule(filerJson: string): (sku: Sku) => boolean {
  const [{ configOutPutDtos = [] } = {}] = (filerJson ? JSON.parse(filerJson) : []) as { configOutPutDtos?: Fields[] }[]
  return (sku) =>
    configOutPutDtos.every(({ infoFliterValue, crmFlterConfigItems }) =>
      crmFlterConfigItems.some(
        ({ displayValue }: Fields) => displayValue === (infoFliterValue === 1 ? sku.colorName : sku.sizeName),
      ),
    )
}

/** Goods that have a stock of their own, unlike sets and services. */
export const isStockItem = ({ isCombine, serviceProductEnabled }: Sku) => !isCombine && !serviceProductEnabled

/** The goods of a report, by codes, names and properties. */
export function goodsAsked(world: World, input: Fields): Sku[] {
  const { skus, withCode } = catalogue(world)
  const codes = [input.barAndSkuList ?? [], input.barCode ?? [], input.skuCode ?? []].flat().filter(Boolean).map(String)
  const skuOf = (code: string) =>
    withCode(code)?.skuId ?? goods(world).uniqueCodes.find(({ productUniqueCode }) => productUniqueCode === code)?.skuId
  const namedSkuIds = new Set(codes.map(skuOf))
  const productCodes = [input.productCode ?? []]
    .flat()
    .filter(Boolean)
    .map((code) => String(code).toLowerCase())
  const spec =
    (field: 'colorName' | 'sizeName'): Rule<Sku> =>
    (sku, wanted) =>
      specValueBook
        .rows(world)
        .some(
          ({ specValueCode, specValueName }) =>
            [wanted].flat().map(String).includes(String(specValueCode)) && specValueName === sku[field],
        )
  const fitsSpecs = specRule(String(input.filerJson ?? ''))
  const found = codes.length
    ? skus.filter(({ skuId, productCode }) => namedSkuIds.has(skuId) || codes.includes(productCode))
    : skus
  return fitting(
    found.filter(
      (sku) =>
        isStockItem(sku) &&
        fitsSpecs(sku) &&
        (!productCodes.length || productCodes.includes(sku.productCode.toLowerCase())),
    ),
    input,
    {
      productName: like('productName'),
      productNameOrCode: like('productName', 'productCode', 'barcode'),
      productSearchQuery: like('productName', 'productCode'),
      colorIds: spec('colorName'),
      sizeIds: spec('sizeName'),
      categoryIds: among('categoryId'),
      brandIds: among('brandId'),
      unitIds: among('unitId'),
      yearPropertyValueCode: property('Year'),
      seasonPropertyValueCode: property('Season'),
    },
  )
}
