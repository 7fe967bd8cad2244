import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/exchangeGoods', {
  exchangeGoods: { load: () => import('./ExchangeGoodsPage.vue'), style: { navigationBarTitleText: '换购商品' } },
})
