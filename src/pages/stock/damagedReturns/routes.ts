import { definePages } from '@/platform'

export default definePages('pages/inv/disabilityReturnApplication', {
  disabilityReturnApplicationList: {
    load: () => import('./ReturnList.vue'),
    style: { navigationBarTitleText: ['damagedReturnBill', '残次退货申请'] },
    moduleCode: 'disabilityReturnApplicationForShopTools',
  },
  disabilityReturnApplicationDetail: {
    load: () => import('./ReturnBill.vue'),
    style: { navigationBarTitleText: ['damagedReturnBill', '残次退货申请单'] },
  },
})
