import { definePages } from '@/platform'

export default definePages('pages/login', {
  login: { load: () => import('./LoginPage.vue'), public: true, style: { navigationBarTitleText: '登录' } },
})
