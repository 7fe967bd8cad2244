import { definePages } from '@/platform'

export default definePages('pages/BasicData/BasicMoudle/StaffData', {
  staffDataDetail: { load: () => import('./StaffPage.vue'), style: { navigationBarTitleText: '职员' } },
})
