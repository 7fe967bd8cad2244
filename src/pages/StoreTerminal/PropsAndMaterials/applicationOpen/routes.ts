import { definePages } from '@/platform'

export default definePages('pages/StoreTerminal/PropsAndMaterials/applicationOpen', {
  applicationOpenList: {
    load: () => import('./ShopApplicationList.vue'),
    style: { navigationBarTitleText: ['shopApplication', '开店申请'] },
    moduleCode: 'shopApplication',
  },
  applicationOpenDetail: { load: () => import('./ShopApplicationPage.vue') },
})
