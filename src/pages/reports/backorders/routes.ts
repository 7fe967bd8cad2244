import { definePages } from '@/platform'

export default definePages('pages/Report/outstockSales', {
  index: { load: () => import('./BackordersPage.vue'), moduleCode: 'outstockSales' },
  detail: { load: () => import('./BackorderDetail.vue') },
})
