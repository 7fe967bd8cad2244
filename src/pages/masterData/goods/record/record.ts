import { call, rowsFrom, showError, withLists } from '@/api'
import { savingGoods } from '@/masterData'
import { ownFields, type RecordKind } from '@/records'
import { kept } from '@/store'
import { settleSkus } from './clashes'
import { picturesOf, type ColourPictures } from './pictures'
import { gatherGoodsProperties, spreadGoodsProperties, type GoodsProperty } from './properties'
import { buildSKU, keyOf, prices, pricesOf, without, type GoodsOfSkus, type Price, type Sku, type Spec } from './skus'

/** Goods as they are edited. Fields with a dot in their name exist only in the form. */
export interface Goods extends GoodsOfSkus {
  id: number
  ouId: number | ''
  categoryId: number
  categoryName: string
  brandName: string
  unitName: string
  codingRuleId: number
  codingRuleName: string
  status?: number
  multiUnitEnabled: boolean
  productProperty_ChildTable: GoodsProperty[]
  productSpec_ChildTable: Spec[]
  /** The SKUs as they were loaded. The form leaves them unchanged; `skusOf` calculates the present SKUs. */
  sku_ChildTable: Sku[]
  /** The fields that were typed into each SKU, under the key of its values. */
  'sku.typed': Record<string, Partial<Sku>>
  /** The prices as they were loaded. */
  'sku.prices': Partial<Record<Price, number>>
  /**
   * Prices that saved SKUs take from the goods: with `alike` all of them do, with `following` only SKUs without a price of
   * their own.
   */
  'sku.alike': Price[]
  /** Missing in data that an older version has stored. */
  'sku.following'?: Price[]
  productPicture_ChildTable: ColourPictures[]
  productUnit_ChildTable: object[]
  /** The organisations that sell the goods. */
  productOu_ChildTable: { ouId_OuName?: string; statusTValue?: string; [field: string]: unknown }[]
  [field: string]: unknown
}

interface CodeRule {
  id: number
  ruleName: string
  isSystem?: boolean
}
let defaultRule: CodeRule | undefined

const ownOu = () => ({ ouId: Number(kept.ouId.get()) || 0, ouName: kept.ouName.get() ?? '' })

/**
 * Returns a test for whether a SKU still has an old price of its goods. If all saved SKUs have the same price, that may date
 * from several changes ago.
 */
function makeOldPriceTest(record: Goods, field: Price) {
  const newPrice = pricesOf(record)[field]
  const oldPrice = record['sku.prices'][field]
  const areAlike = new Set(record.sku_ChildTable.map((sku) => Number(sku[field]))).size === 1
  return (sku: Sku) => (areAlike ? Number(sku[field]) !== newPrice : Number(sku[field]) === oldPrice)
}

/** The saved SKUs, without the prices that they take from the goods. SKUs that a colleague has added meanwhile take the same ones. */
export function savedSkus(record: Goods) {
  const { sku_ChildTable: loadedSkus, 'sku.alike': alike, 'sku.following': following = [] } = record
  if (!alike.length && !following.length) return loadedSkus
  const oldPriceTests = following.map((field) => makeOldPriceTest(record, field))
  const pricesFromGoods = (sku: Sku) => [...alike, ...following.filter((_field, at) => oldPriceTests[at](sku))]
  return loadedSkus.map((sku) => without(sku, pricesFromGoods(sku)) as Sku)
}

export const skusOf = (record: Goods) =>
  buildSKU(record, record.productSpec_ChildTable, savedSkus(record), record['sku.typed'])

/** The prices that have changed for the goods while some saved SKUs still have the old price, unless it was typed there. */
export function staleSkuPrices(record: Goods): Price[] {
  const newPrices = pricesOf(record)
  const oldPrices = record['sku.prices']
  const changedPrices = prices.filter((field) => newPrices[field] !== oldPrices[field])
  if (!changedPrices.length) return []
  const existingSkus = skusOf(record).filter(({ id }) => id)
  return changedPrices.filter((field) => {
    const hasOldPrice = makeOldPriceTest(record, field)
    return existingSkus.some(
      (sku) => hasOldPrice(sku) && !record['sku.typed'][keyOf(sku.skuSpecValue_GrandTable)]?.[field],
    )
  })
}

function blank(): Goods {
  const { ouId, ouName } = ownOu()
  return {
    id: 0,
    ouId: ouId || '',
    categoryId: 0,
    productCode: '',
    productName: '',
    englishName: '',
    mnemonic: '',
    barcode: '',
    factoryProductCode: '',
    remark: '',
    saleDate: '',
    brandId: 0,
    unitId: 0,
    codingRuleId: defaultRule?.id ?? 0,
    supplierId: 0,
    taxkindId: 0,
    saleModeId: 0,
    costMethodId: 2,
    groupId: 1,
    salePropertyId: 1,
    serviceProductEnabled: false,
    supplierDropShippingEnabled: false,
    uniqueMgt: false,
    lotMgt: false,
    isBuyOut: false,
    validityMgt: false,
    multiUnitEnabled: false,
    isSuite: false,
    isCombine: false,
    validDays: 0,
    purchasePrice: 0,
    wholePrice: 0,
    vipPrice: 0,
    retailPrice: 0,
    costPrice: 0,
    discount: 1,
    purchaseUnit: 0,
    wholeUnit: 0,
    retailUnit: 0,
    status: 0,
    productOu_ChildTable: [
      {
        id: ouId,
        ouId_OuName: ouName,
        status: 1,
        statusTValue: '启用',
        isUse: true,
        productId: 0,
        saleModeId: 0,
        supplierDropShippingEnabled: false,
        remark: '',
        supplierName: '',
      },
    ],
    productUnit_ChildTable: [],
    productTag_ChildTable: [],
    productGiftGroup_ChildTable: [],
    matchProductGroup_ChildTable: [],
    productAttachmentDtos: [],
    productProperty_ChildTable: [],
    productSpec_ChildTable: [],
    sku_ChildTable: [],
    productPicture_ChildTable: [],
    ouName,
    categoryName: '',
    brandName: '',
    unitName: '',
    codingRuleName: defaultRule?.ruleName ?? '',
    'sku.typed': {},
    'sku.prices': {},
    'sku.alike': [],
  }
}

interface StoredProperty extends GoodsProperty {
  propertyId_PropertyCode: string
  propertyId_PropertyName: string
}

/** Loads everything or fails: saving a record without its specifications and SKUs would delete them. */
async function load(id: number): Promise<Goods> {
  const rows = async <T>(path: string, more: object = {}) =>
    rowsFrom(await call.get<T[] | null>('basicPort', path, { productID: id, ...more }))
  const [record, properties, listedSpecs, skus, ous] = await Promise.all([
    call.get<Goods>('basicPort', 'ProductManagement/Get', { id }),
    rows<StoredProperty>('ProductPropertyManagement/GetProductPropertyList'),
    rows<Spec>('ProductSpecManagement/GetAllSpec'),
    rows<Sku>('SkuManagement/GetSKUList'),
    rows<Goods['productOu_ChildTable'][number]>('ProductOuManagement/GetProductOuList'),
  ])
  const units = await rows<object>('ProductUnitManagement/GetProductUnitList', { unitID: record.unitId })
  // The service may leave out an empty list of values, of a specification or of a SKU.
  const specs = listedSpecs.map((spec) => withLists(spec, 'productSpecValue_GrandTable'))
  const namedProperties = properties.map((property) => ({
    ...property,
    propertyCode: property.propertyId_PropertyCode,
    propertyName: property.propertyId_PropertyName,
  }))
  return {
    ...record,
    ouName: record.ouId_OuName,
    unitName: String(record.unitId_UnitName ?? ''),
    brandName: record.brandName ?? '',
    codingRuleName: record.codingRuleName ?? '',
    status: Number(record.status),
    productUnit_ChildTable: units,
    productOu_ChildTable: ous,
    productProperty_ChildTable: namedProperties,
    ...(await spreadGoodsProperties(namedProperties)),
    productSpec_ChildTable: specs,
    // Frozen, so that Vue doesn't observe them: goods may have thousands of SKUs, and the loaded ones never change.
    sku_ChildTable: Object.freeze(
      skus.map((sku) => Object.freeze({ ...withLists(sku, 'skuSpecValue_GrandTable'), status: Number(sku.status) })),
    ) as Sku[],
    'sku.typed': {},
    'sku.prices': pricesOf(record),
    'sku.alike': [],
    'sku.following': [],
    productPicture_ChildTable: picturesOf(specs, record.productPicture_ChildTable ?? [], id),
  }
}

function bodyOf(record: Goods) {
  // Without a code of the goods, the back end creates it together with the codes of the SKUs.
  const uncoded = record.productCode ? {} : { skuCode: '', skcCode: '' }
  return {
    ...ownFields(record),
    ...pricesOf(record),
    productProperty_ChildTable: gatherGoodsProperties(record.productProperty_ChildTable, record),
    sku_ChildTable: skusOf(record).map((sku) => ({ ...sku, ...uncoded })),
  }
}

async function alike({ productCode, productName, ouId }: Goods) {
  const field = productCode ? 'productCode' : 'productName'
  const query = {
    productCode: '',
    productName: '',
    [field]: productCode || productName,
    OuIdList: [ouId],
    routeName: 'goodsFiles',
    SkipCount: 0,
    MaxResultCount: 9999,
  }
  const rows = rowsFrom(
    await call.post<{ items?: Goods[] | null } | null>('basicPort', 'ProductManagement/GetListByCondition', query),
  )
  return rows.filter((other) => other[field] === (productCode || productName)).map(({ id }) => id)
}

/** A new SKU has the prices of its goods, so it changes with them when they are corrected. */
function follow(record: Goods, sentRecord: Goods): Goods {
  const followedPrices = (sku: Sku) =>
    prices
      .filter((field) => Number(sku[field]) === Number(sentRecord[field]))
      .map((field) => [field, Number(record[field]) || 0])
  return {
    ...record,
    sku_ChildTable: record.sku_ChildTable.map((sku) => ({ ...sku, ...Object.fromEntries(followedPrices(sku)) })),
  }
}

/** Proposes the system's own rule for codes. Without one the code has to be typed. */
async function findRule() {
  try {
    const rules = rowsFrom<CodeRule>(
      await call.get('basicPort', 'ProductCodeRuleManagement/GetAllProductCodeRule', {
        SearchKey: '',
        Status: 1,
        MaxResultCount: 999,
        SkipCount: 0,
      }),
    )
    defaultRule = rules.find(({ isSystem }) => isSystem) ?? rules[0]
  } catch (error) {
    defaultRule = undefined
    showError(error)
  }
}

export const goodsRecord = (isNew: boolean): Omit<RecordKind<Goods>, 'rows'> => ({
  prepare: isNew ? findRule : undefined,
  blank,
  load,
  alike,
  follow,
  settle: settleSkus,
  resume: ({ productProperty_ChildTable: properties }) => spreadGoodsProperties(properties),
  create: (record) => savingGoods.create(bodyOf(record)),
  update: (record) => savingGoods.update(bodyOf(record)),
  remove: ({ id, ouId }) => call.post('basicPort', 'ProductManagement/BatchDelete', [{ id, ouId }]),
})
