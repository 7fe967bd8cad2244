import { definePages } from '@/platform'

export default definePages('pages/supplyChain/index', {
  index: { load: () => import('./SupplyChainPage.vue'), style: { navigationBarTitleText: '供应链' } },
})
