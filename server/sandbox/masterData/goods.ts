import { costOf } from '../book/goods'
import { specsOf } from '../engine/products'
import { stock } from '../engine/stock'
import { anyCase, refuse, type Fields, type Request } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { specs, wholePriceOf, type Sku, type SpecValue } from '../world/goods'
import { stocks } from '../world/stocks'
import { brandBook, categoryBook } from './dictionaries'
import { unitName } from './units'

/*
 * The goods record as its page saves it. Its SKUs stand in the catalogue, where scans, bills, the till and the
 * devices find them.
 */

type Saved = Record<string, unknown>
const savedGoods = (world: Pick<World, 'keep'>) => world.keep('savedGoods', () => new Map<number, Saved>())
const numbers = (world: Pick<World, 'keep'>) =>
  world.keep('goodsNumbers', () => ({ product: 2000, sku: 20_000, row: 50_000 }))

export const skusOf = (world: Pick<World, 'keep'>, productId: unknown) =>
  catalogue(world).skus.filter((sku) => sku.productId === Number(productId))
const first = (world: World, productId: unknown) => skusOf(world, productId)[0] ?? refuse('商品不存在或已被删除')

const prices = ['purchasePrice', 'wholePrice', 'vipPrice', 'costPrice'] as const
/** What goods have cost so far, where nobody has said it. */
const usualPrices = ({ retailPrice, productId }: Sku) => ({
  purchasePrice: Math.round(retailPrice * 0.4),
  wholePrice: wholePriceOf({ retailPrice }),
  vipPrice: retailPrice,
  costPrice: costOf({ retailPrice, productId }) / 100,
})

const distinct = (values: SpecValue[]) => [...new Map(values.map((value) => [value.specValueId, value])).values()]

/** The specifications of goods, each with the values that they come in. */
export function specTable(world: World, productId: unknown): Fields[] {
  const own = first(world, productId)
  const saved = savedGoods(world).get(own.productId)?.productSpec_ChildTable
  if (saved) return saved as Fields[]
  const all = skusOf(world, productId).flatMap(({ specValues }) => specValues)
  return specs.flatMap(({ id, specName }) => {
    const productSpecValue_GrandTable = distinct(all.filter(({ specId }) => specId === id))
    return productSpecValue_GrandTable.length
      ? [{ id: own.productId * 10 + id, specId: id, specName, basSpecgroupId: id, productSpecValue_GrandTable }]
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

/** Goods that came with the demo have one drawing. */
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
  const sku = first(world, productId)
  const {
    productCode,
    productName,
    categoryId,
    categoryName,
    brandId,
    brandName,
    unitId,
    retailPrice,
    uniqueMgt,
    lotMgt,
    validityMgt,
    validDays,
    serviceProductEnabled,
    isCombine,
    supplierId,
  } = sku
  const saved = savedGoods(world).get(sku.productId)
  return {
    ...usualPrices(sku),
    ouId: world.group.ouId,
    retailPrice,
    discount: 1,
    groupId: 1,
    costMethodId: 2,
    salePropertyId: 1,
    multiUnitEnabled: false,
    englishName: '',
    mnemonic: '',
    factoryProductCode: '',
    remark: '',
    uniqueMgt,
    lotMgt,
    validityMgt,
    validDays,
    serviceProductEnabled,
    isCombine,
    supplierId,
    codingRuleId: 0,
    productPicture_ChildTable: saved ? undefined : drawnPictures(world, sku),
    ...saved,
    id: sku.productId,
    productId: sku.productId,
    productCode,
    productName,
    categoryId,
    categoryName,
    brandId,
    brandName,
    unitId,
    unitId_UnitName: sku.unitName,
    unitName: sku.unitName,
    ouId_OuName: saved?.ouName ?? world.group.ouName,
    status: Math.max(...skusOf(world, productId).map(({ status }) => status)),
    categoryId_CategoryName: categoryName,
    brandId_BrandName: brandName,
    saleDate: sku.saleDate,
  }
}

const required: Record<string, string> = {
  ouId: '业务组织必填！',
  categoryId: '类目必填！',
  productName: '名称必填！',
  unitId: '单位必填！',
}
const isSame = (one: unknown, other: unknown) => String(one).toLowerCase() === String(other).toLowerCase()

/** Codes stand for one SKU alone: a scan must find what was meant. */
function checkCodes(world: World, productId: number, rows: Fields[]) {
  const seen = new Set<string>()
  for (const code of rows.flatMap((row) => [row.barcode, row.barcode1].filter(Boolean).map(String))) {
    if (seen.has(code.toLowerCase())) refuse(`条码 ${code} 用在两个 SKU 上`)
    seen.add(code.toLowerCase())
    const other = catalogue(world).withCode(code)
    if (other && other.productId !== productId) refuse(`条码 ${code} 已被商品 ${other.productCode} 使用`)
  }
}

/** Rows that are new get a number. */
const numbered = (world: World, rows: unknown) =>
  ((rows ?? []) as Saved[]).map((row) => (row.id ? row : { ...row, id: ++numbers(world).row }))
const nameIn = (rows: Fields[], id: unknown, field: string) =>
  String(rows.find((row) => row.id === Number(id))?.[field] ?? '')

/** Saves new goods, or those that have this number. */
export function saveGoods({ world, input, body }: Request, known?: number) {
  for (const [field, fault] of Object.entries(required)) if (!input[field]) refuse(fault)
  const before = known ? skusOf(world, first(world, known).productId) : []
  const productId = known ?? numbers(world).product + 1
  const productCode =
    String(input.productCode ?? '').trim() ||
    before[0]?.productCode ||
    (Number(input.codingRuleId) ? `SP${productId}` : refuse('编码必填！'))
  if (catalogue(world).skus.some((sku) => sku.productId !== productId && isSame(sku.productCode, productCode)))
    refuse(`商品编码 ${productCode} 已存在`)

  const sent = body as Saved
  const rows = ((sent.sku_ChildTable ?? []) as Saved[]).map(anyCase)
  if (!rows.length) refuse('商品没有 SKU')
  checkCodes(world, productId, rows)
  const gone = before.filter(({ skuId }) => !rows.some((row) => Number(row.id) === skuId))
  const held = gone.find(({ skuId }) => stocks(world).some(({ id }) => stock(world).qty(id, skuId)))
  if (held) refuse(`${held.skuName} 还有库存，不能去掉`)

  const properties = ((sent.productProperty_ChildTable ?? []) as Fields[]).filter(
    ({ propertyValueName }) => propertyValueName,
  )
  const ouId = Number(input.ouId)
  const skus = rows.map((row): Sku => {
    const old = before.find(({ skuId }) => skuId === Number(row.id))
    const values = ((row.skuSpecValue_GrandTable ?? []) as SpecValue[]).map(
      ({ specId, specValueId, specValueCode, specValueName }) => ({
        specId: Number(specId),
        specValueId,
        specValueCode,
        specValueName,
      }),
    )
    const named = (id: number) => values.find(({ specId }) => specId === id)?.specValueName ?? ''
    const specName = values
      .map(({ specValueName }) => specValueName)
      .filter((name) => name !== '均码')
      .join(' / ')
    return {
      skuId: old?.skuId ?? ++numbers(world).sku,
      skuCode: String(row.skuCode || productCode + values.map(({ specValueCode }) => specValueCode).join('')),
      skuName: `${input.productName} ${specName}`.trim(),
      barcode: String(row.barcode ?? ''),
      barcode1: String(row.barcode1 ?? ''),
      productId,
      productCode,
      productName: input.productName,
      specName,
      colorName: named(1),
      sizeName: named(2),
      specValues: values,
      unitId: Number(input.unitId),
      unitName: unitName(input.unitId),
      brandId: Number(input.brandId) || 0,
      brandName: nameIn(brandBook.rows(world), input.brandId, 'brandName'),
      categoryId: Number(input.categoryId),
      categoryName: nameIn(categoryBook.rows(world), input.categoryId, 'categoryName'),
      retailPrice: Number(row.retailPrice) || 0,
      // What head office sells, all its companies sell.
      ouIds: old?.ouIds ?? (ouId === world.group.ouId ? [3, 31, 32, 33] : [ouId]),
      uniqueMgt: !!input.uniqueMgt,
      lotMgt: !!input.lotMgt,
      validityMgt: !!input.validityMgt,
      validDays: Number(input.validDays) || 0,
      isCombine: !!input.isCombine,
      serviceProductEnabled: !!input.serviceProductEnabled,
      supplierId: Number(input.supplierId) || 0,
      supplierName: old?.supplierName ?? '',
      basProductPropertyRpcDtos: properties.map((one) => ({
        propertyId: one.propertyId,
        propertyId_PropertyCode: one.propertyCode,
        propertyId_PropertyName: one.propertyName,
        propertyValueName: String(one.propertyValueName),
      })),
      status: Number(input.status) && Number(row.status ?? 1) ? 1 : 0,
      saleDate: old?.saleDate ?? '0001-01-01T00:00:00Z',
      ouSaleDate: old?.ouSaleDate ?? '3000-12-31T00:00:00Z',
      modifiedTime: new Date().toISOString(),
      saved: {
        ...Object.fromEntries(prices.map((field) => [field, Number(row[field]) || 0])),
        discount: row.discount,
        barcode2: row.barcode2 ?? '',
        remark: row.remark ?? '',
        skcCode: row.skcCode,
        skcName: row.skcName,
        status: Number(row.status ?? 1),
      },
    }
  })
  if (!known) numbers(world).product = productId
  const { sku_ChildTable: _skus, ...fields } = sent
  const tables = Object.fromEntries(
    ['productSpec_ChildTable', 'productProperty_ChildTable', 'productUnit_ChildTable', 'productOu_ChildTable'].map(
      (name) => [name, numbered(world, sent[name])],
    ),
  )
  savedGoods(world).set(productId, { ...fields, ...tables })
  catalogue(world).remove(gone)
  catalogue(world).put(skus)
  return { id: productId }
}

/** What the page has saved of one of the record's tables. */
export const tableOf = (world: World, productId: unknown, name: string) =>
  savedGoods(world).get(Number(productId))?.[name] as Fields[] | undefined

/** The picture that stands for goods everywhere, where they have one of their own. */
export function mainPictureOf(world: Pick<World, 'keep'>, productId: number) {
  const rows = (savedGoods(world).get(productId)?.productPicture_ChildTable ?? []) as Fields[]
  const pictures = rows.flatMap(({ productPicture }) => (productPicture ?? []) as Fields[])
  return (pictures.find(({ isMain }) => isMain) ?? pictures[0])?.pictureUrl as string | undefined
}
