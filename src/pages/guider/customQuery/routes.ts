import { definePages } from '@/platform'

export default definePages(
  'pages/guider',
  { 'customQuery/customQuery': { load: () => import('./CustomQueryPage.vue') } },
  { door: () => import('@/guider/GuiderDoor.vue') },
)
