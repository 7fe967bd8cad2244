/*
 * Declares the stock query, guarded by no door here but given a module code, and the product
 * details.
 */
import { definePages } from '@/platform'

export default definePages('pages/Report/inventoryCheck', {
  inventoryCheck: {
    load: () => import('./GoodsQuery.vue'),
    style: { navigationBarTitleText: '自建库存查询' },
    moduleCode: 'inventoryCheck',
  },
  productDetails: { load: () => import('./ProductDetails.vue'), style: { navigationBarTitleText: '商品详情' } },
})
