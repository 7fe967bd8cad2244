import { definePages } from '@/platform'

export default definePages(
  'pages/guider',
  {
    'myperformance/myperformance': { load: () => import('./PerformancePage.vue') },
    'marketcampaign/marketcampaign': { load: () => import('./MarketingPage.vue') },
    'cardVerificationDetails/cardVerificationDetails': { load: () => import('./CardUsesPage.vue') },
  },
  { guard: () => import('@/guider/guide/GuiderGuard.vue') },
)
