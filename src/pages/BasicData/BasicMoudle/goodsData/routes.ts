import { definePages } from '@/platform'

export default definePages('pages/BasicData/BasicMoudle/goodsData', {
  goodsDataList: { load: () => import('./GoodsList.vue'), moduleCode: 'APP-GoodsData', style: { navigationBarTitleText: '商品' } },
})
