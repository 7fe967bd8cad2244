import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/wholeOrderActivitySelection', {
  wholeOrderActivitySelection: {
    load: () => import('./WholeOrderPage.vue'),
    style: { navigationBarTitleText: '整单活动' },
  },
})
