import { definePages } from '@/platform'

export default definePages('pages/Buyer/employeeScheduleDetail', {
  employeeScheduleDetail: {
    load: () => import('./ScheduleDetailPage.vue'),
    style: { navigationBarTitleText: ['scheduleDetails', '员工进度详情'] },
  },
})
