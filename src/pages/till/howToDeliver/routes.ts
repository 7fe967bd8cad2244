import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/outOfStockAddress', {
  outOfStockAddress: {
    load: () => import('./FulfilmentPage.vue'),
    style: { navigationBarTitleText: ['howToDeliver', '缺货销售发货方式'] },
  },
})
