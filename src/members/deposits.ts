import { orNothing } from '@/changes'
import { codes, operation } from './operation'
import { hasMemberSystem, memberAddress } from './parameters'

/** The money that members paid into their accounts by one method. */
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

const totals = operation<[Deposits], DepositTotal[]>('PosDepositTotal', {
  isOpen: () => true,
  body: (deposits) => {
    const { groupCode, ouCode, shopCode } = codes()
    return { groupCode, ouCode, shopCode, ...deposits, type: 0 }
  },
  closed: [],
  answer: ({ data }) => (data as DepositTotal[] | null) ?? [],
})

/** A chain may keep accounts without having members: then it has an address for them. */
const keepsAccounts = async () => !!(await orNothing(memberAddress()))

/** The deposits that the tills of this shop have taken. */
export const depositTotals = async (deposits: Deposits) =>
  hasMemberSystem() || (await keepsAccounts()) ? totals(deposits) : []
