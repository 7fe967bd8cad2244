import { serverTime } from '@/common'
import { daysOf } from '@/lists'
import { pageAddress } from '@/platform'
import { dateTypeOf, type BiQuestion } from './bi'

/** The parameters of the page about a shop's month. */
export interface StoreRetailEntry {
  shopId: number
  shopName: string
  areaId?: number
  ouId: number
  ouName: string
  year: number
  /** 1 to 12. */
  month: number
  topIndex?: number
  maxResultCount?: number
}

/**
 * The address of a shop's month, which every ranking of shops opens: the month in which the ranking's period ends. For a
 * running period that is this month, even if its week ends in the next one.
 */
export function shopMonthAddress(
  shop: Pick<StoreRetailEntry, 'shopId' | 'shopName' | 'areaId'>,
  { days, ouIds: [ouId], ouName }: BiQuestion,
) {
  const now = serverTime()
  const [first, last] = daysOf(days, now)
  const end = first <= now && now < last ? now : last
  const data: StoreRetailEntry = {
    ...shop,
    ouId,
    ouName,
    year: end.getFullYear(),
    month: end.getMonth() + 1,
    topIndex: dateTypeOf(days) - 1,
  }
  return pageAddress('/pages/BIreport/POSBi/StoreRetail/StoreRetailModify', { data })
}
