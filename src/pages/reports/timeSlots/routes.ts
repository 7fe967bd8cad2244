import { definePages } from '@/platform'

export default definePages('pages/BIreport/POSBi/biStoreTimeSlotReport', {
  biStoreTimeSlotReportList: { load: () => import('./TimeSlotsPage.vue'), moduleCode: 'biStoreTimeSlotReport' },
  'base/landscapescreen': { load: () => import('./TurnedTable.vue') },
  biStoreTimeSlotReportDetails: { load: () => import('./DetailsPage.vue') },
})
