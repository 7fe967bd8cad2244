import { definePages } from '@/platform'

export default definePages('pages/Report/invAccountsChart', {
  invAccountsChart: { load: () => import('./StockLedger.vue'), moduleCode: 'invAccountsChart' },
})
