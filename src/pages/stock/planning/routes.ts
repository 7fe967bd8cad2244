import { definePages } from '@/platform'

/**
 * Goods that shops order ahead: the first supply of new ones, those that they buy out, and those that the system proposes to
 * send.
 */
export default [
  ...definePages('pages/inv/demandForecast', {
    demandForecastList: {
      load: () => import('./PlanningList.vue'),
      props: { kind: 'newProduct' },
      moduleCode: 'demandForecastForShopTools',
    },
    demandForecastDetail: { load: () => import('./newProduct/NewProductBill.vue') },
  }),
  ...definePages('pages/inv/buyOutOrder', {
    buyOutOrderList: {
      load: () => import('./PlanningList.vue'),
      props: { kind: 'buyOut' },
      moduleCode: 'buyOutOrderForShopTools',
    },
    buyOutOrderDetail: { load: () => import('./buyOut/BuyOutBill.vue') },
  }),
  ...definePages('pages/inv/procurementOrder', {
    procurementOrderList: {
      load: () => import('./PlanningList.vue'),
      props: { kind: 'replenish' },
      moduleCode: 'procurementOrderForShopTools',
    },
    procurementOrderDetail: { load: () => import('./replenish/ReplenishOrder.vue') },
  }),
]
