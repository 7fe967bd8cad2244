import { definePages } from '@/platform'

export default definePages('pages/StoreTerminal/PropsAndMaterials/applicationOpen', {
  applicationOpenList: {
    load: () => import('./ShopApplicationList.vue'),
    style: { navigationBarTitleText: ['shopApplication', '开店申请'] },
    moduleCode: 'shopApplication',
    bill: {
      name: ['shopApplication', '开店申请'],
      aliases: ['店铺申请'],
      detail: 'pages/StoreTerminal/PropsAndMaterials/applicationOpen/applicationOpenDetail',
    },
  },
  applicationOpenDetail: { load: () => import('./ShopApplicationPage.vue') },
})
