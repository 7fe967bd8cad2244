import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/skuChooseGoods', {
  'skuChooseGoodsRouter/skuChooseGoodsRouter': { load: () => import('./CouponGoodsPage.vue') },
})
