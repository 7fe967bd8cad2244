import { definePages } from '@/platform'

export default definePages(
  'pages/mobilePOS/memberCoupons',
  {
    memberCoupons: {
      load: () => import('./BenefitsPage.vue'),
      style: { navigationBarTitleText: ['memberBenefits', '会员优惠'] },
    },
  },
  // The member's benefits are part of the open sale.
  { guard: () => import('@/pos/counter/WhenOpen.vue') },
)
