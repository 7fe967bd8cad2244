import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/paymentInterface', {
  mallVoucher: { load: () => import('./MallVoucherPage.vue'), style: { navigationBarTitleText: '商场券' } },
  paymentInterface: {
    load: () => import('./PaymentPage.vue'),
    style: { navigationBarTitleText: '收款', popGesture: 'none' },
  },
})
