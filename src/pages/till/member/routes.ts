import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/member', {
  'addTag/addTag': { load: () => import('./TagsPage.vue'), style: { navigationBarTitleText: '所有标签' } },
  membershipInformation: { load: () => import('./MemberPage.vue'), style: { navigationBarTitleText: '会员信息' } },
})
