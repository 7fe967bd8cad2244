import { call, withLists } from '@/api'
import { GET_DAY } from '@/common'

/** Goods that are to be brought into the house for its machines. */
export interface Preparation {
  id: number
  billCode: string
  /** 4 is confirmed. */
  status: number
  statusName: string
  qty: number
  auvCount: number
  createdTime: string
  createdBy: string
  checkTime?: string
  checker?: string
}
/** The last seven days. */
const lastWeek = () => [GET_DAY(-6, 'begin'), GET_DAY(0, 'end')] as const
export async function preparationList(ouId: number, skipCount: number, maxResultCount: number) {
  const [createTimeStart, createTimeEnd] = lastWeek()
  return withLists(
    await call.post<{ items: Preparation[]; totalCount: number }>(
      'inventoryPort',
      'InvStockingListManagement/QueryStockingList',
      { outOuId: [ouId], createTimeStart, createTimeEnd, skipCount, maxResultCount },
    ),
    'items',
  )
}
/** The warehouse in the house from which its machines are filled. */
export const supplyStock = (ouId: number) =>
  call.post<{ id: number; stockName: string } | null>(
    'inventoryPort',
    `InvStockingListManagement/QueryKC0066Param?ouId=${Number(ouId)}`,
  )
