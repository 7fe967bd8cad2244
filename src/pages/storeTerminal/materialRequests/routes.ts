import { definePages } from '@/platform'

export default definePages('pages/StoreTerminal/PropsAndMaterials/materialReq', {
  materialReqList: {
    load: () => import('./MaterialList.vue'),
    style: { navigationBarTitleText: ['materialReq', '物料申请单'] },
    moduleCode: 'materialReq',
    bill: {
      name: ['materialReq', '物料申请单'],
      detail: 'pages/StoreTerminal/PropsAndMaterials/materialReq/materialReqDetail',
    },
  },
  materialReqDetail: { load: () => import('./MaterialPage.vue') },
  searchGoods: { load: () => import('./SearchPage.vue') },
})
