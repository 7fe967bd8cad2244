import { definePages } from '@/platform'

export default definePages('pages/BasicData', {
  index: { load: () => import('./BasicDataPage.vue'), style: { navigationBarTitleText: '基础资料' } },
})
