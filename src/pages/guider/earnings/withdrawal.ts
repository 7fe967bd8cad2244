import { call, type Text } from '@/api'
import { stored } from '@/platform'
import { whose } from './records'

/** All that a guide has earned, and what of it can be paid out. */
export interface Totals {
  billData: {
    billAmount: number
    paymentOrders: number
    billAmountForRefundOrders: number
    refundOrders: number
    numberOfCustomers: number
  }
  settlementAmount: number
  /** What can really be withdrawn, where that is another amount. */
  withdrawAmount?: number | null
  estimatedAmount: number
  estimatedAmountTotal: number
  totalSettlementAmount: number
  cashedAmount: number
}
export const totalCommission = () =>
  call.post<Totals>('wx', 'CommissionManagement/SearchTotalDataOfCommission', whose())
/** Nothing below a cent is paid out. */
export const available = ({ withdrawAmount, settlementAmount }: Totals) =>
  Math.floor(Math.round((withdrawAmount ?? settlementAmount) * 10_000) / 100) / 100

/** An amount that was asked for and had no answer. Its records say whether it counts, and nothing more is asked for before. */
export const openWithdrawal = stored<number>('openWithdrawal', { in: 'large', until: 'signOut' })

/** Why an amount can't be withdrawn. */
export function amountFault(typed: string, most: number): Text | undefined {
  const text = typed.trim()
  if (!text) return undefined
  if (!/^\d+(\.\d*)?$/.test(text)) return ['amountNoNumber', '请输入正确的金额']
  if (/\.\d{3,}$/.test(text)) return ['amountTooFine', '金额最多两位小数']
  return Math.round(Number(text) * 100) > Math.round(most * 100) ? ['amountTooMuch', '超过可提现金额'] : undefined
}
