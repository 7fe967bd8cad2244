import { definePages } from '@/platform'

export default definePages('pages/inv/stockStorageTips', {
  stockStorageTips: { load: () => import('./StockTipsPage.vue') },
})
