import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/voucherCollectionCenter', {
  index: { load: () => import('./ExchangePage.vue'), style: { navigationBarTitleText: '兑券中心' } },
  addingVouchers: { load: () => import('./OffersPage.vue'), style: { navigationBarTitleText: '添加卡券' } },
  payment: { load: () => import('./PaymentPage.vue'), style: { navigationBarTitleText: '支付详情' } },
})
