import { definePages } from '@/platform'

export default definePages('pages/StoreTerminal/PropsAndMaterials/Base', {
  selectAll: {
    load: () => import('@/select/SelectPage.vue'),
    props: { settings: { pageSize: 20, isMasterData: true, echo: ['propertyId'], buttonText: ['Save', '保存'] } },
  },
  consigneeInfo: { load: () => import('./ConsigneePage.vue') },
  searchGoods: { load: () => import('./PropSearchPage.vue') },
  moreInfo: { load: () => import('./PropertiesPage.vue') },
  newStoreMs: { load: () => import('./HeaderPage.vue') },
  webview: { load: () => import('./WebviewPage.vue') },
})
