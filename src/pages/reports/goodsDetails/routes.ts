import { definePages } from '@/platform'

const guard = () => import('@/reports/EntryGuard.vue')

export default definePages('pages/BIreport/POSBi/biGoodsDetails', {
  biGoodsDetails: { load: () => import('./GoodsDetails.vue'), guard },
})
