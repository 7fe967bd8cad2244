import { definePages } from '@/platform'

const guard = () => import('@/reports/question/EntryGuard.vue')

export default definePages('pages/BIreport/POSBi/ProductAnalysis', {
  ProductAnalysisList: { load: () => import('./AnalysisPage.vue'), moduleCode: 'ProductAnalysis' },
  ProductAnalysisModify: { load: () => import('./PartPage.vue'), guard },
  'base/landscapescreen': { load: () => import('./GoodsTable.vue'), guard },
})
