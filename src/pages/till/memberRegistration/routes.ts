import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/memberRegistration', {
  memberRegistration: { load: () => import('./RegistrationPage.vue'), style: { navigationBarTitleText: '会员注册' } },
})
