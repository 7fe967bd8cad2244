import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/paymentInterface', {
  paymentInterface: { load: () => import('./PaymentPage.vue'), style: { navigationBarTitleText: '收款' } },
})
