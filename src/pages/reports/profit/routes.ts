import { definePages } from '@/platform'

export default definePages('pages/Report', {
  'biStoreProfitReport/biStoreProfitReportList': {
    load: () => import('./ProfitPage.vue'),
    moduleCode: 'biStoreProfitReport',
  },
  'biStoreProfitReport/base/landscapescreen': { load: () => import('./ProfitPage.vue'), props: { isTurned: true } },
  'biExpenseReport/biExpenseReportList': { load: () => import('./ExpensePage.vue'), moduleCode: 'biExpenseReport' },
})
