import { call } from '@/api'
import type { PageOfRows } from '@/components'
import { salesman, till } from '../sale/sale'
import type { ActivityGoods } from './activityGoods'

/** Prices that have changed, which each cashier has to see. */
export interface PriceNotice extends ActivityGoods {
  id: number
  activityName?: string
  activityCode?: string
  effectiveStart?: string
  effectiveEnd?: string
  remark?: string
}

/** One of the notices that this cashier hasn't confirmed, and how many there are. */
export function Notify(number: number, quiet = false) {
  const { ouId, shopId, counterId, shiftId: classId, cashierId: employeeId } = till()
  return call.post<Partial<PageOfRows<PriceNotice>> | null>(
    'mcOuPrice',
    'McNotifyRecordAppservice/Notify',
    {
      ouId,
      shopId,
      counterId,
      classId,
      employeeId,
      cashierId: salesman()?.id ?? 0,
      maxResultCount: 1,
      skipCount: number - 1,
    },
    { quiet },
  )
}

export const ConfirmNotify = ({ id }: PriceNotice) =>
  call.get('mcOuPrice', 'McNotifyRecordAppservice/ConfirmNotify', { id, employeeId: till().cashierId })
