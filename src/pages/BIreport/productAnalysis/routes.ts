import { definePages } from '@/platform'

export default definePages('pages/BIreport/POSBi/ProductAnalysis', {
  ProductAnalysisList: { load: () => import('./AnalysisPage.vue'), moduleCode: 'ProductAnalysis' },
  ProductAnalysisModify: { load: () => import('./PartPage.vue') },
  'base/landscapescreen': { load: () => import('./GoodsTable.vue') },
})
