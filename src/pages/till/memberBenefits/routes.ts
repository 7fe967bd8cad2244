import { definePages } from '@/platform'

export default definePages(
  'pages/mobilePOS/memberCoupons',
  {
    memberCoupons: {
      load: () => import('./BenefitsPage.vue'),
      style: { navigationBarTitleText: ['memberBenefits', '会员优惠'] },
    },
  },
  // What the member has stands in the sale.
  { guard: () => import('@/pos/counter/WhenOpen.vue') },
)
