import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/orderingCenter', {
  'index/index': { load: () => import('./OrderingCenterPage.vue'), style: { navigationBarTitleText: '点餐中心' } },
  'orderingCenterDetails/orderingCenterDetailsRouter/orderingCenterDetailsRouter': {
    load: () => import('./FoodOrderPage.vue'),
    style: { navigationBarTitleText: '单据详情' },
  },
})
