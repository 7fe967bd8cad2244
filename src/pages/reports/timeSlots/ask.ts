import type { PageOfRows } from '@/components'
import { askReport } from '@/reports/question'
import { kindOf, type TimeQuestion, type TimeRow } from './kinds'

const routeName = 'biStoreTimeSlotReport'
export const service = (method: string) => `BiStoreTimeSlotReport/${method}`

interface Page {
  skip: number
  take: number
  signal: AbortSignal
}

/** The rows of a period. With `more`, the shops or clerks of one of these rows. */
export async function askRows(
  { kind, days, ouId, ascending }: TimeQuestion,
  { skip, take, signal }: Page,
  more: object = {},
): Promise<PageOfRows<TimeRow>> {
  const { method, periodFields } = kindOf(kind)
  const body = {
    ouId,
    ...periodFields(days),
    ...more,
    routeName,
    orderByIsAsc: ascending,
    skipCount: skip,
    maxResultCount: take,
  }
  const { items, totalCount } = await askReport<Partial<PageOfRows<TimeRow>>>('retailreport', service(method), body, {
    signal,
  })
  return { items: (items ?? []).map((row, index) => ({ ...row, seq: skip + index + 1 })), totalCount: totalCount ?? 0 }
}

export interface Totals {
  saleAmount: number
  qty: number
  billCount: number
  customerPrice: number
  shopSaleTargetAmount: number
}

/** The totals of the whole period, or of one row. */
export const askTotals = ({ kind, days, ouId }: TimeQuestion, signal: AbortSignal, more?: object) =>
  askReport<Totals>(
    'retailreport',
    service(more ? kindOf(kind).totals : 'GetBiStoreTimeOuTotal'),
    { ouId, ...kindOf(more ? kind : 'month').periodFields(days), ...more, routeName },
    { signal },
  )
