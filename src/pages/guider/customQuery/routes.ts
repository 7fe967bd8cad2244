import { definePages } from '@/platform'

export default definePages(
  'pages/guider',
  { 'customQuery/customQuery': { load: () => import('./CustomQueryPage.vue') } },
  { guard: () => import('@/guider/guide/GuiderGuard.vue') },
)
