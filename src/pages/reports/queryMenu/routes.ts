import { definePages } from '@/platform'

export default definePages('pages/Report/index', {
  index: { load: () => import('./ReportHome.vue'), style: { navigationBarTitleText: '查询' } },
})
