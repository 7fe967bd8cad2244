import { definePages } from '@/platform'

export default definePages('pages/BI/index', {
  index: {
    load: () => import('./BiPage.vue'),
    tab: { index: 2, text: 'BI', icon: 'chart', ownBar: true },
    style: { navigationBarTitleText: 'BI' },
  },
})
