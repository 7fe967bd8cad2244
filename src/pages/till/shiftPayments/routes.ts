import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/shiftPaymentOrder', {
  index: { load: () => import('./PaymentOrdersPage.vue'), style: { navigationBarTitleText: '班次缴款单' } },
  'shiftPaymentOrderDetailsRouter/shiftPaymentOrderDetailsRouter': {
    load: () => import('./PaymentOrderPage.vue'),
    style: { navigationBarTitleText: '班次缴款单' },
  },
})
