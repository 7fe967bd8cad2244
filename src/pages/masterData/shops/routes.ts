import { definePages } from '@/platform'

export default definePages('pages/BasicData/BasicMoudle/ShopData', {
  shopDataList: {
    load: () => import('./ShopList.vue'),
    moduleCode: 'APP-ShopData',
    style: { navigationBarTitleText: ['shop', '店铺'] },
  },
  shopDataDetail: { load: () => import('./ShopPage.vue'), style: { navigationBarTitleText: ['shop', '店铺'] } },
})
