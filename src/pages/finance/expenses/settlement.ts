import { FLOAT_CALC } from '@/common'

export interface Amortization {
  expenseItemName: string
  currentAmortizedAmount: number
  paidAmount: number
  totalAmortizationAmount: number
  amortizationPeriod: number
  amortizedAmount: number
  amortizedPeriod: number
  surplusAmortizationAmount: number
  surplusAmortizationPeriod: number
  /** 2 is settled. */
  settlementStatus: number
}
interface Fee {
  amortizedAmount: number
  paidAmount: number
  settlementStatus: number
}
interface Registered {
  /** The id of the bill with this expense. */
  id: number
  status: number
  expenseItemName: string
  amount: number
  amortizedAmount: number
  paidAmount: number
}
/** The costs of a shop for a month. */
export interface MonthOfShop {
  shopId: number
  shopName: string
  shopTotalAmortizationAmount: number
  amortizationAmountDto: Amortization[] | null
  administrationAmountDto: Fee[] | null
  shopRegisterAmountDto: Registered[] | null
}

const sumOf = <Row>(rows: Row[] | null | undefined, field: keyof Row) =>
  (rows ?? []).reduce((sum, row) => FLOAT_CALC.add(sum, Number(row[field]) || 0), 0)

/** The fees by their state, since several may have the same one. */
export const feesByState = (month?: MonthOfShop | null) =>
  [false, true].flatMap((isSettled) => {
    const fees = (month?.administrationAmountDto ?? []).filter(
      ({ settlementStatus }) => (settlementStatus === 2) === isSettled,
    )
    return fees.length ? [{ isSettled, amount: sumOf(fees, 'amortizedAmount') }] : []
  })

/** The totals of each part, and how much of it is paid. */
export const totalsOf = (month?: MonthOfShop | null) => ({
  amortized: sumOf(month?.amortizationAmountDto, 'currentAmortizedAmount'),
  amortizedPaid: sumOf(month?.amortizationAmountDto, 'paidAmount'),
  fees: sumOf(month?.administrationAmountDto, 'amortizedAmount'),
  feesPaid: sumOf(month?.administrationAmountDto, 'paidAmount'),
  registered: sumOf(month?.shopRegisterAmountDto, 'amortizedAmount'),
  registeredPaid: sumOf(month?.shopRegisterAmountDto, 'paidAmount'),
  isSettled: [...(month?.amortizationAmountDto ?? []), ...(month?.administrationAmountDto ?? [])].some(
    ({ settlementStatus }) => settlementStatus === 2,
  ),
})
