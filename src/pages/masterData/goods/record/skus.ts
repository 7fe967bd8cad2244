import type { Text } from '@/api'
import { moneyText } from '@/common'

/** One colour, one size … of a specification. */
export interface SpecValue {
  specId: number
  specValueId: number
  specValueCode: string
  specValueName: string
}

/** A specification of goods, with the values that they come in. */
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
  /** All colours have the name of the goods. */
  isProductName?: boolean
}

export interface Sku extends Record<Price, number | string> {
  /** 0 is a new one. */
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

/** A SKU without prices of its own takes those of its goods. */
export const without = (sku: Partial<Sku>, fields: Price[]): Partial<Sku> =>
  Object.fromEntries(Object.entries(sku).filter(([field]) => !fields.includes(field as Price)))

/** Names a SKU by its values, in whatever order they stand. */
export const keyOf = (values: SpecValue[]) =>
  values
    .map(({ specValueId }) => specValueId)
    .sort((one, other) => one - other)
    .join(',')

/** The fields that a saved SKU keeps while its goods are edited; the rest follows from them. */
const kept = [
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
/** Fields hold texts; a price that was emptied is that of the goods again. */
export const meant = (typed: Partial<Sku>) =>
  Object.fromEntries(
    Object.entries(typed).flatMap(([field, value]) => {
      if (!prices.includes(field as Price)) return [[field, typeof value === 'string' ? value.trim() : value]]
      return value === '' ? [] : [[field, Number(value)]]
    }),
  )

/** Every way to have one value of each specification that has any. */
export const combinationsOf = (specs: Spec[]) =>
  specs
    .map(({ productSpecValue_GrandTable: values }) => values)
    .filter((values) => values.length)
    .reduce<SpecValue[][]>((all, values) => all.flatMap((begun) => values.map((value) => [...begun, value])), [[]])

/**
 * The SKUs of goods: one for each combination of their values, or a single one without any. A combination that was saved
 * keeps what it had, and what somebody has typed into one stands over all.
 */
export function buildSKU(
  goods: GoodsOfSkus,
  specs: Spec[],
  saved: Sku[] = [],
  typed: Record<string, Partial<Sku>> = {},
): Sku[] {
  const known = new Map(saved.map((sku) => [keyOf(sku.skuSpecValue_GrandTable), sku]))
  const { productCode, productName, groupId, unitId } = goods
  const own = pricesOf(goods)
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
      ...own,
      status: 1,
      statusTValue: '启用',
      isUse: true,
      remark: '',
      ...(values.length
        ? { unitSize: '', unitWeight: '', boxGaugeSize: '', boxGaugeWeight: '' }
        : { skcCodeEidt: false, skcNameEidt: false }),
    }
    return { ...sku, ...fieldsOf(known.get(key) ?? {}, kept), ...meant(typed[key] ?? {}) }
  })
}

/** Saved ones that have no place any more. */
export function lostSkus(saved: Sku[], now: Sku[]) {
  const left = new Set(now.map(({ id }) => id))
  return saved.filter(({ id }) => !left.has(id))
}

/** A barcode that two of them have: a scan could not tell which is meant. */
export function sharedBarcode(skus: Sku[]) {
  const seen = new Set<string>()
  for (const code of skus.flatMap(({ barcode, barcode1 }) => [barcode, barcode1])) {
    const known = code?.trim().toLowerCase()
    if (known && seen.has(known)) return code
    seen.add(known)
  }
  return undefined
}
