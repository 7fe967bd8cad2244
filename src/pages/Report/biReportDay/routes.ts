/*
 * Declares the daily report and its details; the list carries a module code, the details an entry
 * door instead.
 */
import { definePages } from '@/platform'

const door = () => import('@/reports/EntryDoor.vue')

export default definePages('pages/Report/biReportDay', {
  biReportDayList: { load: () => import('./DailyPage.vue'), moduleCode: 'biReportDay' },
  biReportDayDetail: { load: () => import('./DailyDetails.vue'), door },
})
