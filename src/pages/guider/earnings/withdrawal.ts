import { call, type Text, type Translate } from '@/api'
import { useAttempt, type Found } from '@/changes'
import { guide } from '@/guider/guide'
import { applyWithdrawal } from '@/guider/requests'
import type { Found as Rows } from '@/lists'
import { whose, type Withdrawal } from './records'

/** A guide's earnings, and the part that can be paid out. */
export interface Totals {
  billData: {
    billAmount: number
    paymentOrders: number
    billAmountForRefundOrders: number
    refundOrders: number
    numberOfCustomers: number
  }
  settlementAmount: number
  /** The amount that can really be withdrawn, if it differs. */
  withdrawAmount?: number | null
  estimatedAmount: number
  estimatedAmountTotal: number
  totalSettlementAmount: number
  cashedAmount: number
}
export const totalCommission = () =>
  call.post<Totals>('wx', 'CommissionManagement/SearchTotalDataOfCommission', whose())
/** Rounds down to whole cents. */
export const available = ({ withdrawAmount, settlementAmount }: Totals) =>
  Math.floor(Math.round((withdrawAmount ?? settlementAmount) * 10_000) / 100) / 100

/** Why an amount can't be withdrawn. */
export function amountFault(typed: string, maxAmount: number): Text | undefined {
  const text = typed.trim()
  if (!text) return undefined
  if (!/^\d+(\.\d*)?$/.test(text)) return ['amountNoNumber', '请输入正确的金额']
  if (/\.\d{3,}$/.test(text)) return ['amountTooFine', '金额最多两位小数']
  return Math.round(Number(text) * 100) > Math.round(maxAmount * 100) ? ['amountTooMuch', '超过可提现金额'] : undefined
}

const latestWithdrawals = async () => {
  const query = { ...whose(), withdrawalStatus: '', skipCount: 0, maxResultCount: 50 }
  const { items } = await call.post<Rows<Withdrawal>>(
    'wx',
    'CommissionManagement/SearchCommissionWithdrawDtlByEm',
    query,
  )
  return items ?? []
}

/** Distinguishes the guide's new request from earlier ones. */
interface Asked {
  amount: number
  known: string[]
}
export type Applied = Pick<Withdrawal, 'withdrawAmount' | 'createdTime'>

/** Requests a payout, exactly once. */
export function useWithdrawal(t: Translate) {
  async function find({ amount, known }: Asked): Promise<Found<Applied>> {
    const withdrawal = (await latestWithdrawals()).find(
      ({ billCode, withdrawAmount }) => !known.includes(billCode) && Number(withdrawAmount) === amount,
    )
    return withdrawal ? { result: withdrawal } : 'missing'
  }
  const attemptAs = (name: string) =>
    useAttempt<Asked, Applied>({
      name,
      find,
      t,
      texts: {
        doing: ['LoadingText', '加载中...'],
        open: ['withdrawalUnknown', '没有收到结果，请先查看提现记录'],
        failed: ['WithdrawalFailed', '提现失败'],
      },
    })
  // Each guide has a separate attempt, since guides may share a device. Earlier versions had one attempt for all
  // guides.
  const sharedAttempt = attemptAs('withdrawal')
  const attempt = sharedAttempt.open.value ? sharedAttempt : attemptAs(`withdrawal ${guide.record.employeeId}`)
  return {
    open: attempt.open,
    /** The outcome of the last request, when its answer got lost. */
    async findLostRequest() {
      const outcome = attempt.open.value && (await attempt.settle())
      return typeof outcome === 'object' ? outcome.result : undefined
    },
    apply: (amount: number) =>
      attempt.run(
        async () => ({ amount, known: (await latestWithdrawals()).map(({ billCode }) => billCode) }),
        async () => {
          const { createdTime } = await applyWithdrawal({ ...whose(), withdrawAmount: amount })
          return { withdrawAmount: amount, createdTime }
        },
      ),
  }
}
