import { definePages } from '@/platform'

export default definePages('pages/StoreTerminal/PropsAndMaterials/materialReq', {
  materialReqList: {
    load: () => import('./MaterialList.vue'),
    style: { navigationBarTitleText: ['materialReq', '物料申请单'] },
    moduleCode: 'materialReq',
  },
  materialReqDetail: { load: () => import('./MaterialPage.vue') },
  searchGoods: { load: () => import('./SearchPage.vue') },
})
