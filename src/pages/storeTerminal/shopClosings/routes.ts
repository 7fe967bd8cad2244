import { definePages } from '@/platform'

export default definePages('pages/StoreTerminal/PropsAndMaterials/cancellingApply', {
  cancellingApplyList: {
    load: () => import('./ClosingList.vue'),
    style: { navigationBarTitleText: ['cancellingApply', '闭店申请'] },
    moduleCode: 'cancellingApplyPage',
    bill: {
      name: ['cancellingApply', '闭店申请'],
      detail: 'pages/StoreTerminal/PropsAndMaterials/cancellingApply/cancellingApplyDetail',
    },
  },
  cancellingApplyDetail: { load: () => import('./ClosingPage.vue') },
  selectOverShop: { load: () => import('./ShopsToClose.vue') },
})
