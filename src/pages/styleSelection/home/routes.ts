import { definePages } from '@/platform'

export default definePages('pages/Buyer/index', {
  index: {
    load: () => import('./BuyerPage.vue'),
    style: { navigationBarTitleText: ['goodsPlanning', '商品企划'] },
    moduleCode: 'productDesign',
  },
})
