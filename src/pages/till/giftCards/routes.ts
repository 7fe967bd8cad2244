import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/giftCardSales', {
  index: { load: () => import('./CardSalePage.vue'), style: { navigationBarTitleText: '礼品卡销售' } },
  payment: { load: () => import('./PaymentPage.vue'), style: { navigationBarTitleText: '支付详情' } },
  'giftCardSalesList/router/index': {
    load: () => import('./CardKindsPage.vue'),
    style: { navigationBarTitleText: '查询礼品卡' },
  },
  'giftCardSalesDetail/router/index': {
    load: () => import('./CardSelectionPage.vue'),
    style: { navigationBarTitleText: '礼品卡详情' },
  },
})
