import { definePages } from '@/platform'

const door = () => import('@/reports/EntryDoor.vue')

export default definePages('pages/BIreport/POSBi/biGoodsDetails', {
  biGoodsDetails: { load: () => import('./GoodsDetails.vue'), door },
})
