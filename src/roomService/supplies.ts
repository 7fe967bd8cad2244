import { call } from '@/api'
import { GET_DAY } from '@/common'

/** Goods in the house's supply stock, one row for each place where they lie. */
export interface Supply {
  productName: string
  barCode: string
  image?: string
  skuId: number
  productId?: number
  storageLocationId?: number
  nowQty: number
}
export const suppliesIn = async (
  ouId: number,
  stockId: number[],
  page: { skip: number; take: number; signal?: AbortSignal },
  filter: object = {},
) =>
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
  ).invReportBasicDtos

/** The bills of the last days from one stock of a house into another, the newest first. */
export const transfersOf = async (ouId: number, outStockId: number, inStockId: number) =>
  (
    await call.post<{ pagedResultDtoList: { items: { id: number; outQty: number }[] } }>(
      'inventoryPort',
      'InvMoveInoutManagement/QueryMoveInoutData',
      {
        routeName: 'transferOutOfStock',
        businessStatus: [4],
        isInType: true,
        outOuId: [ouId],
        inOuId: [ouId],
        outStockId: [outStockId],
        inStockId: [inStockId],
        outDateStart: GET_DAY(-6, 'begin'),
        outDateEnd: GET_DAY(1, 'end'),
        skipCount: 0,
        maxResultCount: 25,
      },
    )
  ).pagedResultDtoList.items
