import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/chooseGoods', {
  'chooseGoodsRouter/chooseGoodsRouter': { load: () => import('./ChooseGoodsPage.vue') },
})
