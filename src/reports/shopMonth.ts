import { daysOf } from '@/lists'
import { pageAddress } from '@/platform'
import { dateTypeOf, type BiQuestion } from './bi'

/** What the page about a shop's month is opened with. */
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

/** Where every ranking of shops leads: the month in which its period ends. */
export function shopMonthAddress(shop: Pick<StoreRetailEntry, 'shopId' | 'shopName' | 'areaId'>, { days, ouIds: [ouId], ouName }: BiQuestion) {
  const end = daysOf(days, new Date())[1]
  const data: StoreRetailEntry = { ...shop, ouId, ouName, year: end.getFullYear(), month: end.getMonth() + 1, topIndex: dateTypeOf(days) - 1 }
  return pageAddress('/pages/BIreport/POSBi/StoreRetail/StoreRetailModify', { data })
}
