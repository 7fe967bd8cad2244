import { definePages } from '@/platform'

export default definePages('pages/inv/batchInventory', {
  batchInventoryList: {
    load: () => import('./BatchStockPage.vue'),
    style: { navigationBarTitleText: ['batchStock', '批次库存查询'] },
    moduleCode: 'batchInventoryForShopTools',
    bill: { name: ['batchStock', '批次库存查询'] },
  },
})
