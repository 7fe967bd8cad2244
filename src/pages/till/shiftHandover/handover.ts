import { add } from '@/common/posArithmetic'
import { serverTime } from '@/common'
import type { DepositTotal } from '@/members'
import { till } from '@/pos/sale'
import { kept, state } from '@/store'

/** The takings of a shift by one way to pay. */
export interface PaymentLine {
  id: number
  groupId: number
  paymentId: number
  paymentName: string
  payTypeID: number
  payTypeName: string
  currencyID: number
  currencyIName: string
  amount: number
  remark: string
}
interface Cashier {
  id: number
  groupId: number
  cashierId: number
  cashierName: string
}
interface Counter {
  id: number
  groupId: number
  counterId: number
  counterName: string
}

export const groupId = () => kept.USER_INFO.get()?.groupId ?? 0

/** A handover of the shift that the till is signed in for. */
export function newHandover() {
  const { ouId, shopId, shopName, cashierId, cashierName, counterId, counterName, shiftId, shiftCode } = till()
  const { organizationName, shiftsName } = state.posLogin ?? {}
  const line = { id: 0, groupId: groupId() }
  return {
    id: 0,
    groupId: groupId(),
    ouId,
    ouName: String(organizationName ?? ''),
    shopId,
    shopName,
    billCode: '',
    billDate: '',
    manualCode: '',
    cashierName,
    saleDate: serverTime().toISOString(),
    counterId: 0,
    classCode: shiftCode,
    className: String(shiftsName ?? ''),
    classId: shiftId,
    status: 1,
    signatureContent: '',
    remark: '',
    sdPosShiftHandoverCashierDtos: [{ ...line, cashierId, cashierName }] as Cashier[],
    sdPosShiftHandoverCounterDtos: [{ ...line, counterId, counterName }] as Counter[],
    sdPosShiftHandoverPaymentDtlDtos: [] as PaymentLine[],
  }
}
export type Handover = ReturnType<typeof newHandover>

/** A moment as these services write it: to the millisecond, since one handover ends where the next begins. */
export const moment = (date: Date) => date.toISOString().replaceAll('-', '/')

/** The takings with what members paid into their accounts. */
export function withDeposits(takings: PaymentLine[], deposits: DepositTotal[]) {
  const lines = takings.map((line) => ({ ...line }))
  for (const { payType, payTypeName, paywayId, paywayName, currencyId, currencyName, amount } of deposits) {
    const known = lines.find(
      (line) => line.payTypeID === payType && line.paymentId === paywayId && line.currencyID === currencyId,
    )
    if (known) known.amount = add(known.amount, Number(amount))
    else {
      lines.push({
        id: 0,
        groupId: 0,
        paymentId: paywayId,
        paymentName: paywayName,
        payTypeID: payType,
        payTypeName,
        currencyID: currencyId,
        currencyIName: currencyName,
        amount: Number(amount),
        remark: '',
      })
    }
  }
  return lines
}

export const sumOf = (lines: PaymentLine[]) => lines.reduce((sum, { amount }) => add(sum, Number(amount) || 0), 0)
