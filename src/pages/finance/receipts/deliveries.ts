import { dateText } from '@/common'
import { stored } from '@/platform'
import type { Mode } from './periods'
import type { receiptService } from './variants'

export interface Delivery {
  billCode: string
  companyId: number
  saleBillConfirmId: number
  billDate: string
  /** The total of all requested deliveries. Each row contains it. */
  qtySum?: number
  qty?: number
}
/** The values that the list passes to the page with the lines. */
export interface Handed {
  /** 1 all that a customer has to confirm, 2 those that are named, 3 one that is confirmed. */
  type: 1 | 2 | 3
  BillNos: string
  CompanyIDs: string
  OuIds: number | string
  saleBillConfirmId: number[]
  confirmCustId: string
}
const storageOptions = { in: 'session', until: 'signOut' } as const
export const confirmKV = stored<Handed>('confirmKV', storageOptions)
/** Deliveries that have just been confirmed. The open list removes them. */
export const confirmedReceipts = stored<number[]>('confirmedReceipts', storageOptions)

interface Question {
  confirmCustId: string[]
  ouIds: number[]
  startDate: string
  endDate: string
  /** 0 waits to be confirmed, 1 is confirmed. */
  status: number[]
}
export const deliveriesOf = async (
  receipts: ReturnType<typeof receiptService>,
  question: Question,
  signal?: AbortSignal,
) =>
  (
    await receipts.post<{ data?: Delivery[] | null } | null>(
      '/receipt/confirmation/query',
      { ...question, pageRequest: { page: 1, size: 1_000_000 } },
      signal,
    )
  )?.data ?? []

const hours = 3_600_000
/** The service returns times in UTC. Its customers are eight hours ahead. */
export const createdTime = ({ billDate }: Delivery) =>
  dateText(
    new Date(Date.parse(/Z|[+-]\d\d:?\d\d$/.test(billDate) ? billDate : `${billDate.replace(' ', 'T')}Z`) + 8 * hours),
    'Y-m-d H:i:s',
    'UTC',
  )

export const linesQueryOf = (
  deliveries: Delivery[],
  type: 2 | 3,
  { ouId, confirmCustId }: { ouId: Handed['OuIds']; confirmCustId: string },
): Handed => ({
  type,
  BillNos: deliveries.map(({ billCode }) => billCode).join(),
  CompanyIDs: [...new Set(deliveries.map(({ companyId }) => companyId))].join(),
  OuIds: ouId,
  saleBillConfirmId: deliveries.map(({ saleBillConfirmId }) => saleBillConfirmId),
  confirmCustId,
})

export interface Asked {
  mode: Mode
  /** The first moment of the period, in ms. */
  start: number
  /** The month up to its last day, even if it isn't over yet. */
  isWhole?: boolean
}
