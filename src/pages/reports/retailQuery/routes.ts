import { definePages } from '@/platform'

export default definePages('pages/Report/retailquery', {
  index: {
    load: () => import('./SalesDetails.vue'),
    style: { navigationBarTitleText: '销售明细' },
    moduleCode: 'Retailquery',
  },
  'retailDetailRouter/retailDetailRouter': {
    load: () => import('./RetailDetail.vue'),
    style: { navigationBarTitleText: '订单详情' },
  },
})
