import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/appMemberrecharge', {
  index: { load: () => import('./TopUpPage.vue'), style: { navigationBarTitleText: '会员充值' } },
  payment: { load: () => import('./PaymentPage.vue'), style: { navigationBarTitleText: '支付详情' } },
  list: { load: () => import('./RecordsPage.vue'), style: { navigationBarTitleText: '充值记录' } },
})
