/*
 * Registers the goods pages: the list, the detail page and the colours, of which only the list
 * carries a module code.
 */
import { definePages } from '@/platform'

export default definePages('pages/BasicData/BasicMoudle/goodsData', {
  goodsDataList: { load: () => import('./GoodsList.vue'), moduleCode: 'APP-GoodsData', style: { navigationBarTitleText: '商品' } },
  goodsDataDetail: { load: () => import('./GoodsPage.vue'), style: { navigationBarTitleText: '商品' } },
  specList: { load: () => import('./SpecList.vue'), style: { navigationBarTitleText: '颜色' } },
})
