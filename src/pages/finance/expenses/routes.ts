import { definePages } from '@/platform'

const form = () => import('./ExpensePage.vue')
export default definePages('pages/financial', {
  'shopExpenseApp/shopExpenseAppList': {
    load: () => import('./ExpenseList.vue'),
    moduleCode: 'shopExpense',
    style: { navigationBarTitleText: ['shopExpenses', '店铺费用'] },
  },
  'shopExpenseApp/shopExpenseAppDetial': { load: form, style: { navigationBarTitleText: ['expenseItems', '费用项'] } },
  'retailquery/index': {
    load: () => import('./SettlementPage.vue'),
    moduleCode: ['Monthlyexpensestatement', 'scExpenseSettlementMonthManagement'],
    style: { navigationBarTitleText: ['monthlyExpenses', '月度费用结算'] },
  },
  // The same bill, entered from the settlement of its month.
  'retailquery/addnewIndex': { load: form, style: { navigationBarTitleText: ['Addexpenseitem', '添加费用项'] } },
  'retailquery/updindex': { load: form, style: { navigationBarTitleText: ['Addexpenseitem', '添加费用项'] } },
})
