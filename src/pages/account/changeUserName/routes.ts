import { definePages } from '@/platform'

export default definePages('pages/Buyer/changeUsername', {
  changeUsername: {
    load: () => import('./UserNamePage.vue'),
    style: { navigationBarTitleText: ['changeUserName', '修改用户名'] },
  },
})
