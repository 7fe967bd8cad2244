import { definePages } from '@/platform'

export default definePages('pages/financial', {
  'partnerProfitStatement/index': {
    load: () => import('./ProfitPage.vue'),
    style: { navigationBarTitleText: ['partnerProfitStatement', '合伙人利润报表'] },
  },
  'scPartnerBankManagement/index': {
    load: () => import('./ContractsPage.vue'),
    style: { navigationBarTitleText: ['withholdContracts', '代扣签约'] },
  },
  'scPartnerBankManagement/detail': {
    load: () => import('./ContractPage.vue'),
    style: { navigationBarTitleText: ['withholdContract', '签约'] },
  },
})
