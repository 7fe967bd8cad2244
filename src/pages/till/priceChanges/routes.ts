import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/POSCashier/base/showPriceChangeLoging', {
  showPriceChangeLogingList: {
    load: () => import('./NoticeGoodsPage.vue'),
    style: { navigationBarTitleText: '活动商品' },
  },
})
