import { definePages } from '@/platform'

export default definePages('pages/BIreport/POSBi/biGoodsDetails', {
  biGoodsDetails: { load: () => import('./GoodsDetails.vue') },
})
