import { definePages } from '@/platform'

export default definePages('pages/StoreTerminal/PropsAndMaterials/custCancellingApply', {
  custCancellingApplyList: {
    load: () => import('./TerminationList.vue'),
    style: { navigationBarTitleText: ['custCancellingApply', '客户解约申请'] },
    moduleCode: 'custCancellingApplyPage',
  },
  custCancellingApplyDetail: { load: () => import('./TerminationPage.vue') },
  selectOverCust: { load: () => import('./CustomersToLeave.vue') },
})
