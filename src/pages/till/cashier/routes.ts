import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/POSCashier', {
  POSCashier: {
    load: () => import('./TillSplitView.vue'),
    style: { navigationBarTitleText: 'POS收银', popGesture: 'none' },
  },
})
