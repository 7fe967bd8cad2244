import { call, type Text } from '@/api'
import { guide } from '@/guider/guide'
import type { Found, ListKind } from '@/lists'

export interface CommissionRecord {
  billNo: string
  assistantCommissionAmount: number
  billTime: string
  commissionSettlementFlag: boolean
  commissionOwnerTypeIdValue: string
}
export interface Withdrawal {
  billCode: string
  withdrawAmount: number
  createdTime: string
  withdrawalStatus: 1 | 2 | 3
  remark?: string
}
/** The service's field for the employee's id holds the guide's organisation; whose money it is follows from the token. */
export const whose = () => ({ groupId: guide.record.groupId, employeeId: guide.record.employeeOuId })

const base = { texts: 'guider_earnings', pageFields: ['skipCount', 'maxResultCount'] } as const
const ask =
  <Row>(method: string) =>
  (body: object, { signal }: { signal: AbortSignal }) =>
    call.post<Found<Row>>('wx', `CommissionManagement/${method}`, { ...whose(), ...body }, { signal })

export const commissionRecords: ListKind<{ commissionSettlementFlag: boolean | '' }, CommissionRecord> = {
  isOfUser: true,
  ...base,
  ask: ask('RecordExpendDtlCommission'),
  query: () => ({ commissionSettlementFlag: '' }),
  empty: ['NoCommissionRecord', '暂无佣金记录'],
  tabs: [
    { text: ['all', '全部'], fields: {} },
    { text: ['PendingSettlement', '待结算'], fields: { commissionSettlementFlag: false } },
    { text: ['Hasbeensettled', '已结算'], fields: { commissionSettlementFlag: true } },
  ],
}
export const withdrawals: ListKind<{ withdrawalStatus: number | '' }, Withdrawal> = {
  isOfUser: true,
  ...base,
  ask: ask('SearchCommissionWithdrawDtlByEm'),
  query: () => ({ withdrawalStatus: '' }),
  idOf: ({ billCode }) => billCode,
  empty: ['NoRecordWithdrawal', '暂无提现记录'],
  tabs: [
    { text: ['all', '全部'], fields: {} },
    { text: ['CashWithdrawal', '提现中'], fields: { withdrawalStatus: 1 } },
    { text: ['Withdrawn', '已提现'], fields: { withdrawalStatus: 2 } },
    { text: ['WithdrawalFailed', '提现失败'], fields: { withdrawalStatus: 3 } },
  ],
}
export const withdrawalStates: Record<
  Withdrawal['withdrawalStatus'],
  { text: Text; color: 'orange' | 'green' | 'red' }
> = {
  1: { text: ['CashWithdrawal', '提现中'], color: 'orange' },
  2: { text: ['WithdrawalSuccessful', '提现成功'], color: 'green' },
  3: { text: ['WithdrawalFailed', '提现失败'], color: 'red' },
}
