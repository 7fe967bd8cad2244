import { definePages } from '@/platform'

export default definePages('pages/smartMachine/stockPrep', {
  stockPrepDetail: { load: () => import('./PreparationPage.vue'), style: { navigationBarTitleText: '备货单' } },
  stockPrepMachineList: { load: () => import('./MachineSharesPage.vue') },
  productDetail: { load: () => import('./LinePage.vue') },
})
