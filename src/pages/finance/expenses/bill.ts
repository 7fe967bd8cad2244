import { call } from '@/api'
import type { Found } from '@/lists'
import type { PageQuery } from '@/platform'

export interface ExpenseLine {
  /** 0 until it is saved. */
  id: number
  groupId: number
  shopExpenseId: number
  expenseItemSubjectId: number
  expenseItemSubjectName: string
  expenseItemSubjectClassName: string
  expenseItemSubjectDtlId: number
  expenseAmount: number | string
  remark: string
}
export interface ExpenseFile {
  /** Missing until it is saved. */
  id?: number
  attachmentName: string
  attachmentUrl: string
  remark: string
}
export interface ExpenseBill {
  id: number
  shopId?: number
  billCode: string
  createrId: number
  status: number
  statusTVaule: string
  expenseAmount: number
  dtls: ExpenseLine[] | null
  attachments: ExpenseFile[] | null
}

/** Which shop's month is entered. */
export interface ExpenseMonth {
  /** 0 is a new bill. */
  id: number
  /** `id` may be the number of an expense, not of its bill, since a month's settlement names its expenses. */
  isByExpense?: boolean
  ouId: number
  shopId: number
  shopName: string
  year: string
  /** 1 to 12. */
  month: number
}
interface FromList extends Omit<ExpenseMonth, 'ouId' | 'shopId'> {
  ouId: number[]
  shopId: number[]
}
/** The settlement of a month as its pages know it. */
export interface FromSettlement {
  ouId: number
  ouName: string
  shopId: number
  shopName: string
  date: string
  year: string
  moth: number
  mothList: number[]
  showExpData?: { id: number }[]
}

/** The list and the settlement open the same form with different texts. */
export function expenseMonthOf(query: PageQuery): ExpenseMonth | undefined {
  const fromList = query.json<FromList>('params')
  const fromSettlement = query.json<FromSettlement>('data')
  const monthInQuery = fromList
    ? { ...fromList, ouId: Number(fromList.ouId?.[0]), shopId: Number(fromList.shopId?.[0]) }
    : fromSettlement && { ...fromSettlement, month: fromSettlement.moth, id: fromSettlement.showExpData?.[0]?.id ?? 0 }
  const isByExpense = !fromList
  const { id, ouId, shopId, shopName = '', year, month } = monthInQuery ?? {}
  return shopId && ouId && Number(year) && Number(month)
    ? { id: Number(id) || 0, isByExpense, ouId, shopId, shopName, year: String(year), month: Number(month) }
    : undefined
}

export interface ExpenseQuery {
  sorting: string
  billCode: string
  ouIds: number[]
  ouName: string
  shopIds: number[]
  shopName: string
  /** The organisation of the chosen shop, because the list may show several organisations. Not sent. */
  shopOuId?: number
  year: string
  month: number
  status: number[]
  statusName: string
  routeName: string
  isDtlShow: boolean
  moduleId: number
  customerId: number
}
export const monthQuery = (more: Partial<ExpenseQuery> = {}): ExpenseQuery => ({
  sorting: '',
  billCode: '',
  ouIds: [],
  ouName: '',
  shopIds: [],
  shopName: '',
  year: '',
  month: 0,
  status: [],
  statusName: '',
  routeName: 'shopExpense',
  isDtlShow: true,
  moduleId: 0,
  customerId: 0,
  ...more,
})
/** The bill of a shop's month, as it is by now. */
export async function billOfMonth({ ouId, shopId, shopName, year, month }: Omit<ExpenseMonth, 'id'>) {
  const query = monthQuery({ ouIds: [ouId], shopIds: [shopId], shopName, year, month })
  return (
    await call.post<Found<ExpenseBill> | null>('settlementPort', 'ShopExpense/GetList', {
      ...query,
      SkipCount: 0,
      MaxResultCount: 10,
    })
  )?.items?.[0]
}
