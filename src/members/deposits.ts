import { codes, operation } from './operation'

/** What members paid into their accounts by one method. */
export interface DepositTotal {
  payType: number
  payTypeName: string
  paywayId: number
  paywayName: string
  currencyId: number
  currencyName: string
  amount: number | string
}
interface Deposits {
  beginDate: string
  endDate: string
  posShiftId: number
}

/** The deposits that the tills of this shop have taken. */
export const depositTotals = operation<[Deposits], DepositTotal[]>('PosDepositTotal', {
  body: (deposits) => {
    const { groupCode, ouCode, shopCode } = codes()
    return { groupCode, ouCode, shopCode, ...deposits, type: 0 }
  },
  closed: [],
  answer: ({ data }) => (data as DepositTotal[] | null) ?? [],
})
