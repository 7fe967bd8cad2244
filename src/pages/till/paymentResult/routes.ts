import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/paymentResults', {
  paymentResults: {
    load: () => import('./PaymentResultsPage.vue'),
    style: { navigationBarTitleText: '支付结果', popGesture: 'none' },
  },
})
