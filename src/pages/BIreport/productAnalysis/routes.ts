import { definePages } from '@/platform'

const door = () => import('@/reports/EntryDoor.vue')

export default definePages('pages/BIreport/POSBi/ProductAnalysis', {
  ProductAnalysisList: { load: () => import('./AnalysisPage.vue'), moduleCode: 'ProductAnalysis' },
  ProductAnalysisModify: { load: () => import('./PartPage.vue'), door },
  'base/landscapescreen': { load: () => import('./GoodsTable.vue'), door },
})
