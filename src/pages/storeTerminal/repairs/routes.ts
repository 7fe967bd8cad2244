import { definePages } from '@/platform'

export default definePages('pages/StoreTerminal/PropsAndMaterials/repairOrder', {
  repairOrderList: {
    load: () => import('./RepairList.vue'),
    style: { navigationBarTitleText: ['repairBill', '维修单'] },
    moduleCode: 'repairBill',
  },
  repairOrderDetail: { load: () => import('./RepairPage.vue') },
})
