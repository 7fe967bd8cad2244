import { definePages } from '@/platform'

export default definePages('pages/inv/storeBackWarehouseManagement', {
  storeBackWarehouseManagementList: {
    load: () => import('./MovesPage.vue'),
    style: { navigationBarTitleText: ['backRoomMoves', '店铺后仓管理'] },
    moduleCode: 'storeBackWarehouseManagementForShopTools',
  },
  changeDataPage: {
    load: () => import('./ChooseSkuPage.vue'),
    style: { navigationBarTitleText: ['addByStyleNumber', '按货号添加'] },
  },
})
