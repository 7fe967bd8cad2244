import { add } from '@/common/posArithmetic'
import { serverTime } from '@/common'
import type { DepositTotal } from '@/members'
import { till } from '@/pos/sale'
import { kept, type TillLogin } from '@/store'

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

/** A handover of this shift. The user at the till signs it, though a colleague may have made the sales. */
export function newHandover(login?: TillLogin) {
  const {
    ouId,
    shopId,
    shopName,
    cashierId,
    counterId,
    counterName,
    shiftId,
    shiftCode,
    shiftName,
    ouName,
    cashierName,
  } = till(login)
  const line = { id: 0, groupId: groupId() }
  return {
    id: 0,
    groupId: groupId(),
    ouId,
    ouName,
    shopId,
    shopName,
    billCode: '',
    billDate: '',
    manualCode: '',
    cashierName: till().cashierName,
    saleDate: serverTime().toISOString(),
    counterId: 0,
    classCode: shiftCode,
    className: shiftName,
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

/** The sum of two takings: one line for each way to pay. */
function mergeTakings(takings: PaymentLine[], more: PaymentLine[]) {
  const lines = takings.map((line) => ({ ...line }))
  for (const lineToAdd of more) {
    const sameLine = lines.find(
      (line) =>
        line.payTypeID === lineToAdd.payTypeID &&
        line.paymentId === lineToAdd.paymentId &&
        line.currencyID === lineToAdd.currencyID,
    )
    if (sameLine) sameLine.amount = add(sameLine.amount, lineToAdd.amount)
    else lines.push(lineToAdd)
  }
  return lines
}

/** The takings with what members paid into their accounts. */
export const withDeposits = (takings: PaymentLine[], deposits: DepositTotal[]) =>
  mergeTakings(
    takings,
    deposits.map(({ payType, payTypeName, paywayId, paywayName, currencyId, currencyName, amount }) => ({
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
    })),
  )

/** Subtracts the takings of another period. */
export const without = (takings: PaymentLine[], others: PaymentLine[]) =>
  mergeTakings(
    takings,
    others.map((line) => ({ ...line, amount: -line.amount })),
  ).filter(({ amount }) => amount)

export const sumOf = (lines: PaymentLine[]) => lines.reduce((sum, { amount }) => add(sum, Number(amount) || 0), 0)
