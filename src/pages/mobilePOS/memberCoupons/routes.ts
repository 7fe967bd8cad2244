import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/memberCoupons', {
  memberCoupons: { load: () => import('./BenefitsPage.vue'), style: { navigationBarTitleText: '会员优惠' } },
})
