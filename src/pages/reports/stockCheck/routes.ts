import { definePages } from '@/platform'

export default definePages('pages/Report/inventoryCheck', {
  inventoryCheck: {
    load: () => import('./GoodsQuery.vue'),
    style: { navigationBarTitleText: ['goodsQuery', '自建库存查询'] },
    moduleCode: 'inventoryCheck',
  },
  productDetails: {
    load: () => import('./ProductDetails.vue'),
    style: { navigationBarTitleText: ['ProductDetails', '商品详情'] },
  },
})
