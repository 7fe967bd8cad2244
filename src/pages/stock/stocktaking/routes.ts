import { definePages } from '@/platform'

export default definePages('pages/inv/stocktakingOrder', {
  stocktakingOrderList: {
    load: () => import('./list/StocktakingList.vue'),
    style: { navigationBarTitleText: ['stocktakingOrder', '盘点单'] },
    moduleCode: 'stocktakingOrderForShopTools',
    bill: {
      name: ['stocktakingOrder', '盘点单'],
      detail: 'pages/inv/stocktakingOrder/stocktakingOrderDetail/stocktakingOrderDetail',
    },
  },
  'stocktakingOrderDetail/stocktakingOrderDetail': {
    load: () => import('./order/StocktakingOrder.vue'),
    style: { navigationBarTitleText: ['stocktakingOrder', '盘点单'] },
  },
  stocktakingOrderHeader: {
    load: () => import('./header/HeaderPage.vue'),
    style: { navigationBarTitleText: ['orderInformation', '单据信息'] },
  },
})
