import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/member', {
  membershipInformation: { load: () => import('./MemberPage.vue'), style: { navigationBarTitleText: '会员信息' } },
})
