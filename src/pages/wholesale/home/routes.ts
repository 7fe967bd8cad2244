import { definePages } from '@/platform'

export default definePages('pages/WholesaleApp/index', {
  index: { load: () => import('./WholesaleHome.vue'), style: { navigationBarTitleText: ['prohit06', '批发'] } },
})
