import { call, type Text } from '@/api'
import type { Ended } from '@/smartMachine'

export interface RobotOrder extends Ended {
  id: number
  orderNo: string
  /** 1 and 2 take goods out of a machine's slot, 3 was sent by the staff. */
  orderSource: number
  operateButtonTypeIds: number[] | null
  fieldId: number
  details: { tacticName?: string; locationCode?: string; goodsNum?: number }[] | null
  orderStatusName?: string
  coordinateAlias?: string
  destinationCoordinateAlias?: string
  productName?: string
  robotName?: string
  createdTime?: string
  exceptionReason?: string
  priority?: number
}

/** One order, or with no id all of a house. */
export const orderList = (
  ouId: number,
  orderIds: number[],
  page: { skip: number; take: number; signal?: AbortSignal },
) =>
  call.post<{ items: RobotOrder[]; totalCount: number }>(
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
  )

export const priorities: { value: number; text: Text }[] = [
  { value: 0, text: ['emergency', '緊急'] },
  { value: 1, text: ['preferred', '優先'] },
  { value: 2, text: ['General1', '一般'] },
  { value: 3, text: ['low', '低'] },
]
