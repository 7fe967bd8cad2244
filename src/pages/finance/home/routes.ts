import { definePages } from '@/platform'

export default definePages('pages/financial/index', {
  index: { load: () => import('./FinanceHome.vue'), style: { navigationBarTitleText: '账务' } },
})
