import { definePages } from '@/platform'

export default definePages(
  'pages/guider',
  { 'myBooking/myBooking': { load: () => import('./BookingsPage.vue') } },
  { guard: () => import('@/guider/guide/GuiderGuard.vue') },
)
