import { definePages } from '@/platform'

export default definePages(
  'pages/guider/consumptionAnalysis',
  { consumptionAnalysis: { load: () => import('./AnalysisPage.vue') } },
  { guard: () => import('@/guider/guide/GuiderGuard.vue') },
)
