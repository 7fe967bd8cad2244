import { definePages } from '@/platform'

export default definePages('pages/BIreport/POSBi/biStoreTimeSlotReport', {
  biStoreTimeSlotReportList: { load: () => import('./TimeSlotsPage.vue'), moduleCode: 'biStoreTimeSlotReport' },
  biStoreTimeSlotReportDetails: { load: () => import('./DetailsPage.vue') },
})
