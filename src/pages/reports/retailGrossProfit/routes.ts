import { definePages } from '@/platform'

export default definePages('pages/BI/retail_gros_profit_analysis', {
  retail_gros_profit_analysis: { load: () => import('./GrossProfitPage.vue') },
})
