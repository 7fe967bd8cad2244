import { allRows, call, ServerError, useTexts, type PageAnswer } from '@/api'
import { addressOf, chain } from '@/chain'
import type { PageOfRows } from '@/components'
import type { FoundGoods, GoodsStock } from '@/reports/question'

export interface Place {
  id: number
  name: string
}
/** A promotion, as far as its card shows it. */
export interface Promotion {
  activityName: string
  activityCode: string
  effectiveDate?: string
  applyCrowd?: string
  actDescription?: string
  exchRule?: string
  exchName?: string
  promotionMode?: string
  wholeActTitle?: string
  wholeActName?: string
  /** The levels of a bundle, as JSON. */
  discountAmount?: string
}
export interface Commission {
  tacticName: string
  tacticCode: string
  tacticDate?: string
  itemName?: string
  itemCode?: string
  drawValue?: number | string
  checkTime?: string
}

/** Asks the data warehouse. A refusal without a message gets one here. */
async function ask<Answer>(
  path: string,
  body: object,
  signal?: AbortSignal,
  { service = 'warehouse', ...options }: { service?: 'warehouse' | 'tenantsWarehouse'; mayLackCode?: boolean } = {},
) {
  try {
    return (await chain(service).post<Answer>(path, body, { ...options, signal })).data
  } catch (error) {
    const isWordless =
      error instanceof ServerError &&
      error.outcome === 'refused' &&
      !(error.details as { message?: string } | undefined)?.message
    throw isWordless
      ? new ServerError(useTexts('ReportQuery')('queryFailed', '查询失败，请稍微重试'), error.details)
      : error
  }
}

export async function warehousesOf(ouId: number): Promise<Place[]> {
  const body = { routeName: 'wareHouseInventoryAnalysisSheet', Status: -1, OuIdList: [ouId], SearchKey: '' }
  const { items } = await allRows(100, (page) =>
    call.post<PageAnswer<{ id: number; stockName: string }>>(
      'basicPort',
      'StockManagement/GetAllForSelect',
      { ...body, ...page },
      { quiet: true },
    ),
  )
  return items.map(({ id, stockName }) => ({ id, name: stockName }))
}
export async function shopsOf(ouId: number): Promise<Place[]> {
  const { items } = await call.post<{ items?: { id: number; shopName: string }[] | null }>(
    addressOf('basicData'),
    '/ShopManagement/GetAllShops',
    { SkipCount: 0, MaxResultCount: 99_999, RouteName: 'shop', ouIds: [ouId] },
    { quiet: true },
  )
  return (items ?? []).map(({ id, shopName }) => ({ id, name: shopName }))
}

export async function findGoods(
  OuId: number,
  productQuery: string,
  { skip, take, signal }: { skip: number; take: number; signal: AbortSignal },
): Promise<PageOfRows<FoundGoods>> {
  const found = await ask<{ list?: FoundGoods[] | null; total?: number } | null>(
    'query/productQuery',
    { OuId, Size: take, Page: skip / take + 1, productQuery },
    signal,
  )
  return { items: found?.list ?? [], totalCount: found?.total ?? 0 }
}
/** Salesmen get the same data from a method of their own. */
export const stockOf = (ouId: number, StockIds: number[], skuId: number, isSalesman: boolean, signal: AbortSignal) =>
  ask<GoodsStock | null>(
    `inStockQuery/stockQueryNew${isSalesman ? 'Salesman' : ''}`,
    { ouId, StockIds, skuId: [skuId], QueryType: 'stockDetail', Size: 1000, Page: 1, isCalculate: false },
    signal,
  )

/** Bundles, promotions of the whole order, and exchanges. */
export const promotionsOf = (ouId: number, ShopIds: number[], skuId: number, signal: AbortSignal) =>
  Promise.all(
    [1, 2, 3].map(
      async (activityType) =>
        (await ask<Promotion[] | null>(
          'inStockQuery/promotionQuery',
          { ouId: [ouId], ShopIds, skuId: [skuId], activityType, Page: 1, Size: 1000 },
          signal,
          { service: 'tenantsWarehouse', mayLackCode: true },
        )) ?? [],
    ),
  )

/** The commissions for selling the goods, the latest scheme first. */
export async function commissionsOf(ouId: number, shopIds: number[], productCode: string, signal: AbortSignal) {
  const { data } = await chain('commissions').post<Commission[] | null>(
    '/sale-commission/tactic/product-filter/match-tactics',
    { productCode, ouId, shopIds },
    { signal },
  )
  const timeOf = ({ checkTime = '' }: Commission) => Date.parse(checkTime) || 0
  return [...(data ?? [])].sort((one, other) => timeOf(other) - timeOf(one))
}

export interface ProductRecord {
  skcName?: string
  retailPrice: number
  skcCode?: string
  [field: string]: string | number | undefined
}
export const detailsOf = async (ouId: number, skuId: number, signal: AbortSignal): Promise<ProductRecord> =>
  (
    await ask<ProductRecord[] | null>(
      'inStockQuery/stockQuery',
      { ouId, skuId: [skuId], QueryType: 'details', Size: 20, Page: 1 },
      signal,
    )
  )?.[0] ?? { retailPrice: 0 }
