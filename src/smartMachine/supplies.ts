import { call, withLists } from '@/api'

/** Goods in the supply stock of the house, one row for each storage place. */
export interface Supply {
  /** Tells the places of one article apart. */
  key: string
  productName: string
  barCode: string
  image?: string
  skuId: number
  productId?: number
  storageLocationId?: number
  nowQty: number
  retailPrice?: number
}
type Row = Omit<Supply, 'key'> & { id?: number; locationId?: number }
function placed({ id, locationId, ...row }: Row): Supply {
  const storageLocationId = row.storageLocationId || locationId
  return { ...row, storageLocationId, key: `${row.skuId}/${storageLocationId || id || ''}` }
}

export async function suppliesIn(
  ouId: number,
  stockId: number[],
  page: { skip: number; take: number; signal?: AbortSignal },
  filter: object = {},
) {
  const { invReportBasicDtos } = await call.post<{ invReportBasicDtos: { items: Row[]; totalCount: number } }>(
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
  const found = withLists(invReportBasicDtos, 'items')
  return { ...found, items: found.items.map(placed) }
}
