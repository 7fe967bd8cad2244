import { definePages } from '@/platform'

const guard = () => import('@/reports/question/EntryGuard.vue')

export default definePages('pages/BIreport/POSBi/biGoodsDetails', {
  biGoodsDetails: { load: () => import('./GoodsDetails.vue'), guard },
})
