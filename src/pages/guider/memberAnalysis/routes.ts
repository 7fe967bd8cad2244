import { definePages } from '@/platform'

export default definePages(
  'pages/guider/consumptionAnalysis',
  { consumptionAnalysis: { load: () => import('./AnalysisPage.vue') } },
  { door: () => import('@/guider/GuiderDoor.vue') },
)
