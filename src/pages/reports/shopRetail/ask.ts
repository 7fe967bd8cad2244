import { call } from '@/api'
import type { StoreRetailEntry } from '@/reports/bi'
import { asker, mustBeOwn, ownShops } from '@/reports/whose'

/** Figures of a shop's month. Each answer has some of them. */
export interface MonthFigures {
  actualPayamount?: number
  monthActualPayamount?: number
  actualPayamountMonthRate?: number | null
  actualPayamountYearRate?: number | null
  yearToNowPerformanceAmount?: number
  performanceAmount?: number
  weetPerformanceAmount?: number
  dayPerformanceAmount?: number
  saleTarget?: number
  remainingAmount?: number
  completionRate?: number
  predictionSaleTargetSuccess?: number
  dateSchedule?: number
  yearOrYeaeRate?: number | null
  montOrMonthRate?: number | null
  /** The shop's rank among all shops, and their number. The names are assumed; with others "-" is shown. */
  nationwideIndex?: number | null
  shopCount?: number
  monthBillCount?: number
  upMonthBillCount?: number
  yearMonthBillCount?: number
  monthJointOrderRate?: number
  upMonthJointOrderRate?: number
  yearMonthJointOrderRate?: number
  monthDiscount?: number
  monthCustomerPrice?: number
  monthDiscountSize?: number
  monthPeopleSize?: number
  customerPrice?: number
  jointRate?: number
  jointOrderRate?: number
  orderOnePrice?: number
  qty?: number
  discount?: number
  newMemberCount?: number
  memberSaleRate?: number
  saleRate?: number
  sellingRate?: number
  chenldRate?: number
  forwardSaleAmount?: number
  forwardSaleQty?: number
  /** What members bought most of: the first row of another answer. */
  best?: string
}
/** A row of a table about the month: a day or a month, a shop, a brand, a clerk, or goods. Each table reads some of its fields. */
export interface MonthRow {
  date?: string
  /** The row's rank. */
  ouIndex?: number
  shopId?: number
  shopName?: string
  areaName?: string
  brandName?: string
  employeeName?: string
  productName?: string
  actualPayamount?: number | null
  performanceAmount?: number
  amount?: number
  qty?: number
  saleTarget?: number
  successRate?: number | null
  completionRate?: number
  contributionRate?: number
  discount?: number
  jointRate?: number
  joinRate?: number
  yearOnYearRate?: number | null
  monthOnMonthRate?: number | null
  shopDiscount?: number
  areaDiscount?: number
  ouDiscount?: number
  shopCustomerPrice?: number
  areaCustomerPrice?: number
  ouCustomerPrice?: number
}

/** The fields of the shop and the month that some requests don't send. */
export type Without = 'areaId' | 'customerId'

/** Requests the figures of a shop's month. Users who work for a shop or a customer only get those of their own shops. */
export async function askMonth<Answer>(
  method: string,
  { ouId, areaId, shopId, year, month }: StoreRetailEntry,
  signal: AbortSignal,
  { without = [], moreFields = {} }: { without?: Without[]; moreFields?: object } = {},
) {
  await mustBeOwn(shopId)
  const { isCustomer, customerId } = asker()
  const fields = Object.entries({
    ouId,
    areaId,
    shopId,
    year,
    month,
    customerId: isCustomer ? customerId : null,
    ...moreFields,
  })
  return call.post<Answer>(
    'retailreport',
    `BiStoreRetailReport/${method}`,
    Object.fromEntries(fields.filter(([name]) => !without.includes(name as Without))),
    { signal },
  )
}

/** The headline above the month: how the shop is doing. */
export const askHeadline = (entry: StoreRetailEntry, signal: AbortSignal) =>
  askMonth<MonthFigures | null>('GetShopTargetFirst', entry, signal, {
    without: ['areaId'],
    moreFields: {
      moduleId: 0,
      routeName: 'StoreRetail',
      type: 0,
      dimension: 0,
      orderByType: 0,
      skipCount: 0,
      maxResultCount: entry.maxResultCount,
    },
  })

/** Users who work for a shop or a customer see the ranks of all shops, but only the amounts of their own. */
export async function maskAmounts(rows: MonthRow[]) {
  const { isStore, isCustomer } = asker()
  if (!isStore && !isCustomer) return rows
  const own = new Set((await ownShops()).map(({ id }) => id))
  return rows.map((row) => (own.has(row.shopId!) ? row : { ...row, actualPayamount: null }))
}
