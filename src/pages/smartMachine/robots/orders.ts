import { call, withLists, type Text } from '@/api'
import type { RobotOrder } from '@/smartMachine'

/** Some orders of a house, or all with `allOrders`. */
export const orderList = async (
  ouId: number,
  orderIds: number[],
  page: { skip: number; take: number; signal?: AbortSignal },
) =>
  withLists(
    await call.post<{ items: RobotOrder[]; totalCount: number }>(
      'auv',
      'AuvOrder/GetOrderList',
      {
        missionType: '',
        orderStatus: [],
        createdStartTime: '',
        createdEndTime: '',
        orderIds,
        ouId,
        isGetDetail: true,
        skipCount: page.skip,
        maxResultCount: page.take,
      },
      { signal: page.signal },
    ),
    'items',
  )

export const priorities: { value: number; text: Text }[] = [
  { value: 0, text: ['emergency', '緊急'] },
  { value: 1, text: ['preferred', '優先'] },
  { value: 2, text: ['General1', '一般'] },
  { value: 3, text: ['low', '低'] },
]
