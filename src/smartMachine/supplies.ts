import { call, withLists } from '@/api'

/** Goods in the supply stock of the house, one row for each storage place. */
export interface Supply {
  productName: string
  barCode: string
  image?: string
  skuId: number
  productId?: number
  storageLocationId?: number
  nowQty: number
  retailPrice?: number
}
export const suppliesIn = async (
  ouId: number,
  stockId: number[],
  page: { skip: number; take: number; signal?: AbortSignal },
  filter: object = {},
) =>
  withLists(
    (
      await call.post<{ invReportBasicDtos: { items: Supply[]; totalCount: number } }>(
        'inventoryPort',
        'InvInventoryReportManagement/InvReoprt',
        {
          routeName: 'returnStockOrder',
          ouId: [ouId],
          stockId,
          SkipCount: page.skip,
          MaxResultCount: page.take,
          ...filter,
        },
        { signal: page.signal },
      )
    ).invReportBasicDtos,
    'items',
  )
