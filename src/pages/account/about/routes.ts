import { definePages } from '@/platform'

export default definePages('pages/Buyer/about', {
  about: { load: () => import('./AboutPage.vue'), style: { navigationBarTitleText: ['AboutApp', '关于'] } },
})
