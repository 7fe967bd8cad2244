import { definePages } from '@/platform'

const guard = () => import('@/reports/question/EntryGuard.vue')

export default definePages('pages/Report/biReportDay', {
  biReportDayList: { load: () => import('./DailyPage.vue'), moduleCode: 'biReportDay' },
  biReportDayDetail: { load: () => import('./DailyDetails.vue'), guard },
})
