import { dateText, pick, systemFormatNumber, serverTime } from '@/common'
import { add, subtract } from '@/common/posArithmetic'
import { wording } from '@/platform'
import { till } from '@/pos/sale'
import { state } from '@/store'

/** The takings by one way to pay: by the till's books, and as they are handed in. */
export interface Collection {
  id: number
  /** The business it came from. Its name is in `name`. */
  type: number
  name: string
  paymentId: number
  paymentName: string
  /** 0 cash. */
  paymentType: number
  paymentTypeName: string
  currencyId: number
  currencyName: string
  amount: number
  posAmount: number
  diffAmount: number
  diffReason: string
  saleTypeid?: number
}

/** Cash that somebody takes to the bank. */
export interface Deposit {
  id: number
  bankAccount: string
  bankName: string
  /** Only known until the order is stored. */
  bankAccountId?: number
  depositDate: string
  depositAmount: number
  remark: string
}

/** Which of deposits and cash is filled in from the other. */
export const linkage = { depositsFillCash: 1, cashFillsDeposit: 2 } as const

/** How long after midnight a shop still settles the evening before (ms). */
const endOfNight = 6 * 3_600_000

/** A new order settles the shift of the till that it is made at. */
export function newHeader() {
  const currentTill = till()
  return {
    id: 0,
    billCode: '',
    ...pick(currentTill, ['ouId', 'ouCode', 'shopId', 'shopCode', 'shopName', 'counterId', 'counterName', 'cashierId']),
    ouName: '',
    cashier: currentTill.cashierName,
    classId: currentTill.shiftId,
    classCode: currentTill.shiftCode,
    className: currentTill.shiftName,
    manualCode: '',
    saleDate: dateText(serverTime().getTime() - endOfNight, 'Y-m-d'),
    totalAmount: 0,
    retailAmount: 0,
    actualPayamount: 0,
    saleQty: 0,
    status: 0,
    statusName: '未送审',
    remark: '',
  }
}
export type Header = ReturnType<typeof newHeader>

/** A stored order. Either list may be missing. */
export type StoredOrder = Header & {
  sdOndutyShiftPaymentDtlDto?: Collection[] | null
  sdOndutyShiftPaymentDepositDto?: Deposit[] | null
}

/** An order as its page uses it. `rows` is null until the shift's takings have been loaded. */
export type Order = Header & { rows: Collection[] | null; deposits: Deposit[] }
export const newOrder = (): Order => ({ ...newHeader(), rows: null, deposits: [] })
export const orderOf = ({
  sdOndutyShiftPaymentDtlDto: rows,
  sdOndutyShiftPaymentDepositDto: deposits,
  ...header
}: StoredOrder): Order => ({ ...header, rows: rows ?? [], deposits: deposits ?? [] })

/** Decimals of an amount. An organisation that has set none counts cents. */
export const amountDecimals = () => Number(state.organizationParameter?.Sys0006 || 2)
/** An amount with as many decimals as the organisation keeps; the rest is cut. */
const limitDecimals = (amount: number | string) =>
  Number(systemFormatNumber(amount, { decimalLength: amountDecimals() })) || 0

export const isCash = (row: Pick<Collection, 'paymentType'>) => Number(row.paymentType) === 0
const sum = <Row>(rows: Row[], of: (row: Row) => number | string) =>
  rows.reduce((total, row) => add(total, of(row) || 0), 0)
export const depositSum = (deposits: Deposit[]) => sum(deposits, (line) => line.depositAmount)
export const cashSum = (rows: Collection[]) => sum(rows.filter(isCash), (row) => row.amount)
/**
 * Deposits and cash fill each other, and so always agree: only the till's books tell what is missing. A drawer that has paid
 * out more than it took has no cash to hand in, and lacks none.
 */
export function differenceSum(rows: Collection[]) {
  const hasNoCash = !cashSum(rows) && sum(rows.filter(isCash), (row) => row.posAmount) < 0
  return sum(hasNoCash ? rows.filter((row) => !isCash(row)) : rows, (row) => row.diffAmount)
}

export const withAmount = <Row extends Pick<Collection, 'posAmount'>>(row: Row, amount: number | string) => ({
  ...row,
  amount: limitDecimals(amount),
  diffAmount: limitDecimals(subtract(limitDecimals(amount), row.posAmount)),
})

/**
 * Distributes the deposited money over the cash rows, one after the other. The remainder goes to the first; rows that
 * get nothing stay as they are.
 */
export function spread(deposits: Deposit[], rows: Collection[]) {
  let remainder = depositSum(deposits)
  const filled = rows.map((row) => {
    if (!isCash(row) || remainder <= 0) return row
    const part = remainder >= row.posAmount ? row.posAmount : remainder
    remainder = subtract(remainder, part)
    return withAmount(row, part)
  })
  const firstCashIndex = filled.findIndex(isCash)
  return remainder > 0 && firstCashIndex >= 0
    ? filled.with(firstCashIndex, withAmount(filled[firstCashIndex], add(filled[firstCashIndex].amount, remainder)))
    : filled
}

const keyOf = ({ type, paymentId, paymentName, paymentType, currencyId }: Collection) =>
  [Number(type), Number(paymentId) || paymentName, Number(paymentType), Number(currencyId)].join()

/** One row for each way to pay, even if a service returns several totals of it. */
export const summedUp = (takings: Collection[]) =>
  takings.flatMap((row) => {
    const same = takings.filter((other) => keyOf(other) === keyOf(row))
    if (row !== same[0]) return []
    const total = (field: 'posAmount' | 'amount') => sum(same, (one) => one[field])
    const diffReason = [...new Set(same.map((one) => one.diffReason))].filter(Boolean).join('，')
    return [withAmount({ ...row, posAmount: total('posAmount'), diffReason }, total('amount'))]
  })

/**
 * The till's takings by now, with the amounts counted before and the reasons for their differences. Uncounted rows are as
 * the till has them.
 */
export function recounted(takings: Collection[], counted: Collection[]) {
  const rowsByKey = new Map(summedUp(counted).map((row) => [keyOf(row), row]))
  return takings.map((row) => {
    const rowBefore = rowsByKey.get(keyOf(row))
    if (!rowBefore) return row
    const { id, saleTypeid, diffReason } = rowBefore
    const isCounted = isCash(row) || Number(rowBefore.amount) !== Number(rowBefore.posAmount)
    return withAmount({ ...row, id, saleTypeid, diffReason }, isCounted ? rowBefore.amount : row.posAmount)
  })
}

/** The changes in the till's takings since these rows were made: [before, now] by the way of paying. */
export function changedTakings(counted: Collection[], takings: Collection[]) {
  const [before, now] = [counted, takings].map((rows) => new Map(summedUp(rows).map((row) => [keyOf(row), row])))
  return [...new Map([...before, ...now])].flatMap(([key, { name, paymentName }]) => {
    const [was, is] = [before, now].map((rows) => Number(rows.get(key)?.posAmount ?? 0))
    return was === is ? [] : [{ key, label: `${wording.value(name)} ${paymentName}`, before: was, now: is }]
  })
}

/** All cash goes into the first deposit. */
export const gathered = (deposits: Deposit[], rows: Collection[]) =>
  deposits.map((line, index) => ({ ...line, depositAmount: index ? 0 : cashSum(rows) }))

/** The order as the back end stores it. A new order's lines have no numbers yet. */
export function toSave(header: Header, rows: Collection[], deposits: Deposit[]) {
  const { id, billCode } = header
  const isNew = !id
  const line = { groupId: 1, ondutyPaymentId: id, ondutyShiftPaymentId: id, seq: 0, billCode }
  return {
    ...pick(header, ['id', 'billCode', 'ouId', 'shopId', 'actualPayamount', 'retailAmount', 'saleQty', 'manualCode']),
    ...pick(header, ['saleDate', 'remark', 'counterId', 'classCode', 'classId', 'className', 'cashierId', 'cashier']),
    groupId: 1,
    totalAmount: header.totalAmount || 0,
    status: 0,
    ...(isNew && { auditStatus: 0 }),
    billDate: serverTime().toISOString(),
    sdOndutyShiftPaymentDtlDto: rows.map((row) => ({
      ...line,
      ...pick(row, ['type', 'name', 'paymentId', 'paymentName', 'paymentType', 'paymentTypeName']),
      ...pick(row, ['currencyId', 'currencyName', 'diffReason']),
      saleTypeid: isNew ? 0 : row.saleTypeid,
      amount: Number(row.amount) || 0,
      posAmount: Number(row.posAmount) || 0,
      diffAmount: Number(row.diffAmount) || 0,
      remark: '',
      id: isNew ? 0 : row.id || 0,
    })),
    sdOndutyShiftPaymentDepositDto: deposits.map(
      ({ bankAccount, bankName, bankAccountId, depositDate, depositAmount, remark: note, id: lineId }) => ({
        ...line,
        bankAccount,
        bankName,
        bankAccountId: isNew ? bankAccountId : 0,
        depositDate,
        depositAmount: Number(depositAmount) || 0,
        remark: note,
        id: isNew ? 0 : lineId || 0,
      }),
    ),
  }
}
