import type { Text } from '@/api'
import { serverTime } from '@/common'
import type { PageOfRows } from '@/components'
import { daysOf, type ChosenDays } from '@/lists'
import { askReport } from '@/reports/question'

export interface ChangedShop {
  storeId: number
  storeName: string
  areaId?: number
  rankDesc: string
  storeSaleAmount: number
}
export interface ChangedArea {
  areaId: number
  areaName: string
  ouId: number
  ouName: string
  saleAmount: number
  successQty: number
  successScore: number
  failQty: number
  failScore: number
  saleSuccessScore: number
  storeItems?: Partial<PageOfRows<ChangedShop>> | null
}
export interface ChangeQuestion {
  ouIds: number[]
  month: ChosenDays
}
interface Page {
  skip: number
  take: number
  signal: AbortSignal
}

/** How places change from month to month, by their numbers. */
export const changes: { value: number; text: Text }[] = [
  { value: 2, text: ['MoveupRankings', '排名上升'] },
  { value: 3, text: ['DropRankings', '排名下降'] },
  { value: 4, text: ['ContinuousDecline', '连续下降'] },
]

const sharedFields = ({ ouIds, month }: ChangeQuestion, { skip, take }: Page) => {
  const [firstDay] = daysOf(month, serverTime())
  return {
    year: firstDay.getFullYear(),
    month: firstDay.getMonth() + 1,
    ouIds,
    route: 'seRetail',
    skipCount: skip,
    maxResultCount: take,
  }
}
const pageOf = <Row>(answer?: Partial<PageOfRows<Row>> | null): PageOfRows<Row> => ({
  items: answer?.items ?? [],
  totalCount: answer?.totalCount ?? 0,
})

/** The areas of a month, each with the first of its shops that have risen. */
export const askAreas = async (question: ChangeQuestion, page: Page) =>
  pageOf(
    (
      await askReport<{ changes?: Partial<PageOfRows<ChangedArea>> } | null>(
        'report',
        'BossFlagshipManagement/SearchFlagShipTopChange',
        { ...sharedFields(question, page), topType: 2, isOrderSale: true, areaId: 0 },
        { signal: page.signal },
      )
    )?.changes,
  )
export const askShops = async (question: ChangeQuestion, areaId: number, topType: number, page: Page) =>
  pageOf(
    (
      await askReport<Pick<ChangedArea, 'storeItems'> | null>(
        'report',
        'BossFlagshipManagement/SearchFlagShipTopShopRankPage',
        { ...sharedFields(question, page), areaId, topType },
        { signal: page.signal },
      )
    )?.storeItems,
  )
