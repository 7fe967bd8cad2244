import { definePages } from '@/platform'

export default definePages('pages/Buyer/modifyPass', {
  modifyPass: {
    load: () => import('./PasswordPage.vue'),
    style: { navigationBarTitleText: ['changePassword', '修改密码'] },
  },
  modifyPhone: {
    load: () => import('./PhonePage.vue'),
    style: { navigationBarTitleText: ['changePhone', '修改手机号'] },
  },
})
