import { definePages } from '@/platform'

export default definePages(
  'pages/guider',
  { 'myBooking/myBooking': { load: () => import('./BookingsPage.vue') } },
  { door: () => import('@/guider/GuiderDoor.vue') },
)
