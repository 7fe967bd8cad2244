import { definePages } from '@/platform'

export default definePages(
  'pages/guider',
  {
    'fans/fans': { load: () => import('./FansPage.vue') },
    'fansDetail/fansDetail': { load: () => import('./FanDetailPage.vue') },
  },
  { guard: () => import('@/guider/guide/GuiderGuard.vue') },
)
