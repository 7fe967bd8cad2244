import { definePages } from '@/platform'

export default definePages('pages/StoreTerminal/PropsAndMaterials/custCancellingApply', {
  custCancellingApplyList: {
    load: () => import('./TerminationList.vue'),
    style: { navigationBarTitleText: ['custCancellingApply', '客户解约申请'] },
    moduleCode: 'custCancellingApplyPage',
    bill: {
      name: ['custCancellingApply', '客户解约申请'],
      aliases: ['客户解约申请单'],
      detail: 'pages/StoreTerminal/PropsAndMaterials/custCancellingApply/custCancellingApplyDetail',
    },
  },
  custCancellingApplyDetail: { load: () => import('./TerminationPage.vue') },
  selectOverCust: { load: () => import('./CustomersToLeave.vue') },
})
