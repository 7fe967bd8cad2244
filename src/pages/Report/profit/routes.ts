/*
 * Declares the store profit and expense reports, two folders under one root, each with its own
 * module code.
 */
import { definePages } from '@/platform'

export default definePages('pages/Report', {
  'biStoreProfitReport/biStoreProfitReportList': {
    load: () => import('./ProfitPage.vue'),
    moduleCode: 'biStoreProfitReport',
  },
  'biExpenseReport/biExpenseReportList': { load: () => import('./ExpensePage.vue'), moduleCode: 'biExpenseReport' },
})
