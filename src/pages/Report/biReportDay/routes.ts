import { definePages } from '@/platform'

export default definePages('pages/Report/biReportDay', {
  biReportDayList: { load: () => import('./DailyPage.vue'), moduleCode: 'biReportDay' },
  biReportDayDetail: { load: () => import('./DailyDetails.vue') },
})
