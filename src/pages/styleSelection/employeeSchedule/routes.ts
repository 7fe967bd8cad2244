import { definePages } from '@/platform'

export default definePages('pages/Buyer/employeeSchedule', {
  employeeSchedule: {
    load: () => import('./SchedulesPage.vue'),
    style: { navigationBarTitleText: ['employeeSchedule', '员工进度'] },
  },
})
