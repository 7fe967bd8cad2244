import type { Text } from '@/api'
import { moneyText } from '@/common'

/** One value of a specification, such as a colour or a size. */
export interface SpecValue {
  specId: number
  specValueId: number
  specValueCode: string
  specValueName: string
}

/** A specification of goods, such as "colour", with the values that these goods have. */
export interface Spec {
  specId: number
  specName: string
  /** The group from which the values were chosen; 0 until some are. */
  basSpecgroupId: number
  productSpecValue_GrandTable: SpecValue[]
  [field: string]: unknown
}

export type Price = 'purchasePrice' | 'retailPrice' | 'costPrice' | 'vipPrice' | 'wholePrice' | 'discount'
export const priceNames: Record<Price, Text> = {
  purchasePrice: ['purchasePrice', '进货价'],
  retailPrice: ['retailPrice', '零售价'],
  costPrice: ['costPrice', '成本价'],
  vipPrice: ['vipPrice', '会员价'],
  wholePrice: ['wholePrice', '批发价'],
  discount: ['discount', '折扣'],
}
/** The fields that SKUs take from their goods until they have a value of their own. */
export const prices = Object.keys(priceNames) as Price[]
export const priceText = (goods: Record<Price, number | string>, field: Price) =>
  field === 'discount' ? String(goods.discount) : moneyText(Number(goods[field]) || 0)
export const pricesOf = (goods: Record<Price, number | string>) =>
  Object.fromEntries(prices.map((field) => [field, Number(goods[field]) || 0])) as Record<Price, number>

export interface GoodsOfSkus extends Record<Price, number | string> {
  productCode: string
  productName: string
  groupId: number
  unitId: number
  /** Whether each colour is named like the goods. */
  isProductName?: boolean
}

export interface Sku extends Record<Price, number | string> {
  /** 0 for a new SKU. */
  id: number
  productId: number
  skuCode: string
  skuName: string
  /** The code and name of the SKU's colour. */
  skcCode: string
  skcName: string
  barcode: string
  barcode1: string
  status: number
  remark: string
  skuSpecValue_GrandTable: SpecValue[]
  [field: string]: unknown
}

/** Removes these prices from a SKU, which then takes the prices of its goods. */
export const without = (sku: Partial<Sku>, fields: Price[]): Partial<Sku> =>
  Object.fromEntries(Object.entries(sku).filter(([field]) => !fields.includes(field as Price)))

/** Identifies a SKU by its values, whatever their order. */
export const keyOf = (values: SpecValue[]) =>
  values
    .map(({ specValueId }) => specValueId)
    .sort((one, other) => one - other)
    .join(',')

/** The fields that a saved SKU keeps while its goods are edited. Its other fields are calculated from the goods. */
const keptFields = [
  'id',
  'productId',
  'barcode',
  'barcode1',
  'barcode2',
  'unitSize',
  'unitWeight',
  'boxGaugeSize',
  'boxGaugeWeight',
  ...prices,
  'status',
  'isUse',
  'remark',
  'skcCode',
] as const

const fieldsOf = (row: Partial<Sku>, fields: readonly string[]) =>
  Object.fromEntries(fields.filter((field) => row[field] !== undefined).map((field) => [field, row[field]]))
/** Converts typed texts to values. An emptied price is left out, so that the SKU takes the price of its goods again. */
export const meant = (typed: Partial<Sku>) =>
  Object.fromEntries(
    Object.entries(typed).flatMap(([field, value]) => {
      if (!prices.includes(field as Price)) return [[field, typeof value === 'string' ? value.trim() : value]]
      return value === '' ? [] : [[field, Number(value)]]
    }),
  )

/** Every combination of one value from each specification. Specifications without values are skipped. */
export const combinationsOf = (specs: Spec[]) =>
  specs
    .map(({ productSpecValue_GrandTable: values }) => values)
    .filter((values) => values.length)
    .reduce<SpecValue[][]>((all, values) => all.flatMap((begun) => values.map((value) => [...begun, value])), [[]])

/**
 * The SKUs of goods: one for each combination of their values, or a single one without any. A saved combination keeps its
 * data, and what was typed into a SKU overrides everything else.
 */
export function buildSKU(
  goods: GoodsOfSkus,
  specs: Spec[],
  savedSkus: Sku[] = [],
  typedByKey: Record<string, Partial<Sku>> = {},
): Sku[] {
  const savedByKey = new Map(savedSkus.map((sku) => [keyOf(sku.skuSpecValue_GrandTable), sku]))
  const { productCode, productName, groupId, unitId } = goods
  const goodsPrices = pricesOf(goods)
  return combinationsOf(specs).map((values): Sku => {
    const key = keyOf(values)
    const sku = {
      id: 0,
      productId: 0,
      groupId,
      unitId,
      skuCode: productCode + values.map(({ specValueCode }) => specValueCode).join(''),
      skuName: productName + values.map(({ specValueName }) => specValueName).join(''),
      skcCode: productCode + (values[0]?.specValueCode ?? ''),
      skcName: productName + (goods.isProductName ? '' : (values[0]?.specValueName ?? '')),
      skuSpecValue_GrandTable: values,
      spec_Value_Id: values.map(({ specValueId }) => specValueId),
      barcode: '',
      barcode1: '',
      ...goodsPrices,
      status: 1,
      statusTValue: '启用',
      isUse: true,
      remark: '',
      ...(values.length
        ? { unitSize: '', unitWeight: '', boxGaugeSize: '', boxGaugeWeight: '' }
        : { skcCodeEidt: false, skcNameEidt: false }),
    }
    return { ...sku, ...fieldsOf(savedByKey.get(key) ?? {}, keptFields), ...meant(typedByKey[key] ?? {}) }
  })
}

/** Saved SKUs that are no longer among the present ones. */
export function lostSkus(saved: Sku[], now: Sku[]) {
  const presentIds = new Set(now.map(({ id }) => id))
  return saved.filter(({ id }) => !presentIds.has(id))
}

/** A barcode that two of the SKUs have. A scan couldn't tell which of them is meant. */
export function sharedBarcode(skus: Sku[]) {
  const seenCodes = new Set<string>()
  for (const code of skus.flatMap(({ barcode, barcode1 }) => [barcode, barcode1])) {
    const normalizedCode = code?.trim().toLowerCase()
    if (normalizedCode && seenCodes.has(normalizedCode)) return code
    seenCodes.add(normalizedCode)
  }
  return undefined
}
