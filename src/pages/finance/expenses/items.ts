import { call } from '@/api'
import type { Found } from '@/lists'
import { kept } from '@/store'
import type { ExpenseLine } from './bill'

/** Something that a shop spends money on. */
export interface ExpenseItem {
  id: number
  itemName: string
}
const groupId = () => kept.USER_INFO.get()?.groupId ?? 0

/** The expense items that an organisation has chosen for its shops. */
export const itemsOfOrganisation = async (ouId: number) =>
  (
    await call.post<Found<ExpenseItem> | null>('basicPort', 'BasExpenseItemOuManagement/GetAllData', {
      ouId,
      searchKey: '',
      levelNo: 0,
      categoryCode: '',
      status: 1,
      itemCode: '',
      itemName: '',
      categoryId: 0,
      expenseIds: [],
      isShopExpense: true,
      sorting: '',
      skipCount: 0,
      maxResultCount: 9999,
    })
  )?.items ?? []
/** All expense items of the group, for an organisation that has chosen none. */
export const itemsOfGroup = async (ouId: number) =>
  (
    await call.post<Found<ExpenseItem> | null>('basicPort', 'BasExpenseItem/GetAllData', {
      searchKey: '',
      categoryId: 0,
      Sorting: '',
      ouId: [ouId],
      groupId: groupId(),
      isShopExpense: true,
      SkipCount: 0,
      MaxResultCount: 9999,
    })
  )?.items ?? []

export const lineOf = ({ id, itemName }: ExpenseItem): ExpenseLine => ({
  id: 0,
  groupId: groupId(),
  shopExpenseId: 0,
  expenseItemSubjectId: id,
  expenseItemSubjectName: itemName,
  expenseItemSubjectClassName: '',
  expenseItemSubjectDtlId: 0,
  expenseAmount: 0,
  remark: '',
})
