import { definePages } from '@/platform'

export default definePages('pages/StoreTerminal/PropsAndMaterials/StoreDecoration', {
  storedecorationLIst: {
    load: () => import('./DecorationList.vue'),
    style: { navigationBarTitleText: ['storeDecorationReqOrder', '新店道具申请单'] },
    moduleCode: 'storeDecorationReqOrder',
    bill: {
      name: ['storeDecorationReqOrder', '新店道具申请单'],
      detail: 'pages/StoreTerminal/PropsAndMaterials/StoreDecoration/storedecorationDetail',
    },
  },
  storedecorationDetail: { load: () => import('./DecorationPage.vue') },
})
