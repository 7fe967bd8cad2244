import { definePages } from '@/platform'

export default definePages('pages/smartMachine/returnStockOrder', {
  returnStockOrderDetail: { load: () => import('./ReturnPage.vue'), style: { navigationBarTitleText: '退仓' } },
})
