import { definePages } from '@/platform'

export default definePages('pages/BasicData/BasicMoudle/StaffData', {
  staffDataList: {
    load: () => import('./StaffList.vue'),
    moduleCode: 'APP-StaffData',
    style: { navigationBarTitleText: ['APP-StaffData', '职员'] },
  },
  staffDataDetail: {
    load: () => import('./StaffPage.vue'),
    style: { navigationBarTitleText: ['APP-StaffData', '职员'] },
  },
})
