import { definePages } from '@/platform'

export default definePages('pages/BasicData/BasicMoudle/UserData', {
  userDataDetail: { load: () => import('./UserPage.vue'), style: { navigationBarTitleText: '用户资料' } },
})
