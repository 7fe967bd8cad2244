/*
 * Declares two separate pages, one to change the password and one to change the phone number.
 */
import { definePages } from '@/platform'

export default definePages('pages/Buyer/modifyPass', {
  modifyPass: { load: () => import('./PasswordPage.vue'), style: { navigationBarTitleText: '修改密码' } },
  modifyPhone: { load: () => import('./PhonePage.vue'), style: { navigationBarTitleText: '修改手机号' } },
})
