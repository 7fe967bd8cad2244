import { definePages } from '@/platform'

export default definePages(
  'pages/guider/mycard',
  {
    mycard: { load: () => import('./CouponsPage.vue') },
    'coupons/coupons': { load: () => import('./CouponPage.vue') },
  },
  { guard: () => import('@/guider/guide/GuiderGuard.vue') },
)
