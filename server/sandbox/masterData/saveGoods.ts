import { stock } from '../engine/stock'
import { anyCase, refuse, type Fields, type Request } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import type { Sku, SpecValue } from '../world/goods'
import { stocks } from '../world/stocks'
import { brandBook, categoryBook } from './dictionaries'
import { firstSkuOf, savedGoods, skusOf, type Saved } from './savedGoods'
import { unitName } from './units'

const numbers = (world: Pick<World, 'keep'>) =>
  world.keep('goodsNumbers', () => ({ product: 2000, sku: 20_000, row: 50_000 }))

const required: Record<string, string> = {
  ouId: '业务组织必填！',
  categoryId: '类目必填！',
  productName: '名称必填！',
  unitId: '单位必填！',
}

/** The product code that was typed, or the one that it has, or one by the chosen rule. */
function productCodeOf(world: World, input: Fields, productId: number, before: Sku[]) {
  const code =
    String(input.productCode ?? '').trim() ||
    before[0]?.productCode ||
    (Number(input.codingRuleId) ? `SP${productId}` : refuse('编码必填！'))
  const isTaken = (sku: Sku) => sku.productId !== productId && sku.productCode.toLowerCase() === code.toLowerCase()
  if (catalogue(world).skus.some(isTaken)) refuse(`商品编码 ${code} 已存在`)
  return code
}

/** A barcode belongs to one SKU alone, so that a scan finds what was meant. */
function checkBarcodes(world: World, productId: number, rows: Fields[]) {
  const seen = new Set<string>()
  for (const code of rows.flatMap((row) => [row.barcode, row.barcode1].filter(Boolean).map(String))) {
    if (seen.has(code.toLowerCase())) refuse(`条码 ${code} 用在两个 SKU 上`)
    seen.add(code.toLowerCase())
    const other = catalogue(world).withCode(code)
    if (other && other.productId !== productId) refuse(`条码 ${code} 已被商品 ${other.productCode} 使用`)
  }
}

function checkRemoved(world: World, removed: Sku[]) {
  const held = removed.find(({ skuId }) => stocks(world).some(({ id }) => stock(world).qty(id, skuId)))
  if (held) refuse(`${held.skuName} 还有库存，不能去掉`)
}

const nameIn = (rows: Fields[], id: unknown, field: string) =>
  String(rows.find((row) => row.id === Number(id))?.[field] ?? '')

const propertiesOf = (sent: Saved) =>
  ((sent.productProperty_ChildTable ?? []) as Fields[])
    .filter(({ propertyValueName }) => propertyValueName)
    .map((one) => ({
      propertyId: one.propertyId,
      propertyId_PropertyCode: one.propertyCode,
      propertyId_PropertyName: one.propertyName,
      propertyValueName: String(one.propertyValueName),
    }))

/** What all SKUs of a product have in common. */
const productOf = (world: World, input: Fields, sent: Saved) => ({
  productName: input.productName as string,
  unitId: Number(input.unitId),
  unitName: unitName(input.unitId),
  brandId: Number(input.brandId) || 0,
  brandName: nameIn(brandBook.rows(world), input.brandId, 'brandName'),
  categoryId: Number(input.categoryId),
  categoryName: nameIn(categoryBook.rows(world), input.categoryId, 'categoryName'),
  uniqueMgt: !!input.uniqueMgt,
  lotMgt: !!input.lotMgt,
  validityMgt: !!input.validityMgt,
  validDays: Number(input.validDays) || 0,
  isCombine: !!input.isCombine,
  serviceProductEnabled: !!input.serviceProductEnabled,
  supplierId: Number(input.supplierId) || 0,
  basProductPropertyRpcDtos: propertiesOf(sent),
})

/** The specifications of a SKU, and the names that follow from them. */
function specsIn(row: Fields) {
  const specValues = ((row.skuSpecValue_GrandTable ?? []) as SpecValue[]).map(
    ({ specId, specValueId, specValueCode, specValueName }) => ({
      specId: Number(specId),
      specValueId,
      specValueCode,
      specValueName,
    }),
  )
  const named = (id: number) => specValues.find(({ specId }) => specId === id)?.specValueName ?? ''
  const names = specValues.map(({ specValueName }) => specValueName).filter((name) => name !== '均码')
  return { specValues, specName: names.join(' / '), colorName: named(1), sizeName: named(2) }
}

/** What only the goods page knows of a SKU. */
const savedOf = (row: Fields) => ({
  purchasePrice: Number(row.purchasePrice) || 0,
  wholePrice: Number(row.wholePrice) || 0,
  vipPrice: Number(row.vipPrice) || 0,
  costPrice: Number(row.costPrice) || 0,
  discount: row.discount,
  barcode2: row.barcode2 ?? '',
  remark: row.remark ?? '',
  skcCode: row.skcCode,
  skcName: row.skcName,
  status: Number(row.status ?? 1),
})

/** What the head office sells, all its companies sell. */
const sellersOf = (world: World, ouId: number) => (ouId === world.group.ouId ? [3, 31, 32, 33] : [ouId])

/** Product fields are kept as they were sent; rows of its tables that are new get a number. */
function keep(world: World, productId: number, { sku_ChildTable: _skus, ...fields }: Saved) {
  const tables = [
    'productSpec_ChildTable',
    'productProperty_ChildTable',
    'productUnit_ChildTable',
    'productOu_ChildTable',
  ]
  const numbered = (rows: unknown) =>
    ((rows ?? []) as Saved[]).map((row) => (row.id ? row : { ...row, id: ++numbers(world).row }))
  const own = Object.fromEntries(tables.map((name) => [name, numbered(fields[name])]))
  savedGoods(world).set(productId, { ...fields, ...own })
}

/** Saves a new product, or the one that has this number. */
export function saveGoods({ world, input, body }: Request, known?: number) {
  for (const [field, fault] of Object.entries(required)) if (!input[field]) refuse(fault)
  const before = known ? skusOf(world, firstSkuOf(world, known).productId) : []
  const productId = known ?? numbers(world).product + 1
  const productCode = productCodeOf(world, input, productId, before)

  const sent = body as Saved
  const rows = ((sent.sku_ChildTable ?? []) as Saved[]).map(anyCase)
  if (!rows.length) refuse('商品没有 SKU')
  checkBarcodes(world, productId, rows)
  const removed = before.filter(({ skuId }) => !rows.some((row) => Number(row.id) === skuId))
  checkRemoved(world, removed)

  const product = productOf(world, input, sent)
  const skus = rows.map((row): Sku => {
    const old = before.find(({ skuId }) => skuId === Number(row.id))
    const specs = specsIn(row)
    return {
      ...product,
      ...specs,
      productId,
      productCode,
      skuId: old?.skuId ?? ++numbers(world).sku,
      skuCode: String(row.skuCode || productCode + specs.specValues.map(({ specValueCode }) => specValueCode).join('')),
      skuName: `${product.productName} ${specs.specName}`.trim(),
      barcode: String(row.barcode ?? ''),
      barcode1: String(row.barcode1 ?? ''),
      retailPrice: Number(row.retailPrice) || 0,
      ouIds: old?.ouIds ?? sellersOf(world, Number(input.ouId)),
      supplierName: old?.supplierName ?? '',
      status: Number(input.status) && Number(row.status ?? 1) ? 1 : 0,
      saleDate: old?.saleDate ?? '0001-01-01T00:00:00Z',
      ouSaleDate: old?.ouSaleDate ?? '3000-12-31T00:00:00Z',
      modifiedTime: new Date().toISOString(),
      saved: savedOf(row),
    }
  })
  if (!known) numbers(world).product = productId
  keep(world, productId, sent)
  catalogue(world).remove(removed)
  catalogue(world).put(skus)
  return { id: productId }
}
