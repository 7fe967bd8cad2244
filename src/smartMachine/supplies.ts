import { call, withLists } from '@/api'

/** Goods in the supply stock of the house, one row for each storage place. */
export interface Supply {
  id?: number
  productName: string
  barCode: string
  image?: string
  skuId: number
  productId?: number
  storageLocationId?: number
  nowQty: number
  retailPrice?: number
}
export async function suppliesIn(
  ouId: number,
  stockId: number[],
  page: { skip: number; take: number; signal?: AbortSignal },
  filter: object = {},
) {
  const { invReportBasicDtos } = await call.post<{
    invReportBasicDtos: { items: (Supply & { locationId?: number })[]; totalCount: number }
  }>(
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
  const supplyPage = withLists(invReportBasicDtos, 'items')
  return {
    ...supplyPage,
    // The storage place has one of two field names.
    items: supplyPage.items.map(({ locationId, ...row }): Supply =>
      locationId && !row.storageLocationId ? { ...row, storageLocationId: locationId } : row,
    ),
  }
}
