import type { Text } from '@/api'
import { AMONTDECIMAL, FLOAT_CALC } from '@/common'
import type { PageOfRows } from '@/components'
import type { ChosenDays } from '@/lists'
import { askOfShops, utcBounds } from '@/reports/question'
import type { SearchFields } from '@/reports/search'

export interface Page {
  skip: number
  take: number
  signal: AbortSignal
}
/** Figures of sold goods. Not all users may see the profit. */
export interface Sales {
  saleAmount: number
  saleQty: number
  saleRate: number
  customerOnePrice: number
  avgDiscount: number
  costAmount?: number
  grossMarginAmount?: number
  grossMarginRate?: number
}
/** A category, brand or value with its sales. Each dimension has an id and a name of its own. */
export interface Row extends Sales {
  saleBillCount: number
  retailPaymount: number
  categoryId?: number
  categoryName?: string
  /** The category's position in the tree. */
  categorypathId?: string
  brandId?: number
  brandName?: string
  propertyValueId?: number
  propertyValueName?: string
  specValueId?: number
  specValueName?: string
}

/** The filters of the search page, while none is set. */
export const noFilters = {
  shopIds: [] as number[],
  shopName: '',
  categoryIds: [] as number[],
  categoryName: '',
  brandIds: [] as number[],
  brandName: '',
  seasonIds: [] as number[],
  seasonNames: '',
  colorIds: [] as SearchFields['colorIds'],
  colorNames: '',
  sizeIds: [] as SearchFields['sizeIds'],
  sizeNames: '',
  propertyValueIds: [] as number[],
  propertyValueName: '',
  specValueIds: [] as number[],
  specValueName: '',
} satisfies Partial<SearchFields>
type Filters = typeof noFilters

export interface AnalysisQuestion extends Filters {
  days: ChosenDays
  ouId: number
  ouName: string
  /** The place of the dimension in the table below. */
  dimension: number
}

interface Dimension {
  text: Text
  method: string
  /** The fields of a row, and the filter that holds its value, with the names beside it. */
  id: 'categoryId' | 'brandId' | 'propertyValueId' | 'specValueId'
  name: 'categoryName' | 'brandName' | 'propertyValueName' | 'specValueName'
  filter: keyof Filters
  filterNames: keyof Filters
  moreFields?: object
}
/** The ways to split the goods. All of them are requested with the same filters as the total above them. */
export const dimensions: Dimension[] = [
  {
    text: ['Category', '类目'],
    method: 'GetProductCategoryAnalysisPage',
    id: 'categoryId',
    name: 'categoryName',
    filter: 'categoryIds',
    filterNames: 'categoryName',
  },
  {
    text: ['Brand', '品牌'],
    method: 'GetProductBrandAnalysisPage',
    id: 'brandId',
    name: 'brandName',
    filter: 'brandIds',
    filterNames: 'brandName',
  },
  {
    text: ['Season', '季节'],
    method: 'GetProductPropertyAnalysisPage',
    id: 'propertyValueId',
    name: 'propertyValueName',
    filter: 'seasonIds',
    filterNames: 'seasonNames',
    moreFields: { propertyCode: 'Season' },
  },
  {
    text: ['Colour', '颜色'],
    method: 'GetProductSpecAnalysisPage',
    id: 'specValueId',
    name: 'specValueName',
    filter: 'colorIds',
    filterNames: 'colorNames',
    moreFields: { specCode: 'Color' },
  },
  {
    text: ['goodsSize', '尺码'],
    method: 'GetProductSpecAnalysisPage',
    id: 'specValueId',
    name: 'specValueName',
    filter: 'sizeIds',
    filterNames: 'sizeNames',
    moreFields: { specCode: 'Size' },
  },
]

export const ask = <Answer>(method: string, question: object, signal: AbortSignal) =>
  askOfShops<Answer>('retailreport', `BiProductReport/${method}`, question, signal)
export async function askPage<Row>(
  method: string,
  question: object,
  { skip, take, signal }: Page,
): Promise<PageOfRows<Row>> {
  const { items } =
    (await ask<Partial<PageOfRows<Row>> | null>(
      method,
      { ...question, skipCount: skip, maxResultCount: take },
      signal,
    )) ?? {}
  // A full page means that there are more rows.
  return { items: items ?? [], totalCount: items?.length === take ? Infinity : skip + (items?.length ?? 0) }
}

/** The filters for goods, in the fields that the services expect. */
export const goodsFields = ({ shopIds, brandIds, categoryIds, ...values }: Filters) => ({
  shopIds,
  brandIds,
  categoryIds,
  specValIds: [...values.colorIds, ...values.sizeIds, ...values.specValueIds],
  propertyValIds: [...values.seasonIds, ...values.propertyValueIds],
})
export function timeFields(days: ChosenDays) {
  const [startTime, endTime] = utcBounds(days)
  return { startTime, endTime }
}
/** Ordered by what sells most. */
const order = { dimensionId: 1, orderByIsAsc: false }

export interface Totals {
  saleAmount?: number
  qoQSaleAmount?: number
  qoQRate?: number | null
  yoYSaleAmount?: number
  yoYRate?: number | null
}
export const askTotals = ({ days, ouId, ouName, ...filters }: AnalysisQuestion, signal: AbortSignal) =>
  ask<Totals | null>(
    'GetProductAnalysisInfoTotal',
    { ouId, ouName, ouIds: [ouId], shopName: filters.shopName, ...goodsFields(filters), ...timeFields(days), ...order },
    signal,
  )
export function askRows({ days, ouId, dimension, ...filters }: AnalysisQuestion, page: Page) {
  const { method, moreFields } = dimensions[dimension]
  return askPage<Row>(
    method,
    { ouIds: [ouId], ...goodsFields(filters), ...timeFields(days), ...order, ...moreFields },
    page,
  )
}

/** These rates are rounded as fractions, so that 0.1234 is 12%. */
export const roughRate = (value: unknown) =>
  value === null || value === undefined ? null : FLOAT_CALC.multiply(AMONTDECIMAL(value as number), 100)
