import { definePages } from '@/platform'

export default definePages('pages/BasicData/BasicMoudle/StoreData', {
  storeDataList: {
    load: () => import('./WarehouseList.vue'),
    moduleCode: 'APP-StoreData',
    style: { navigationBarTitleText: ['warehouse', '仓库'] },
  },
  storeDataDetail: {
    load: () => import('./WarehousePage.vue'),
    style: { navigationBarTitleText: ['warehouse', '仓库'] },
  },
})
