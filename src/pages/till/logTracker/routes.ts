import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/logTracker', {
  logTracker: { load: () => import('./LogTrackerPage.vue'), style: { navigationBarTitleText: 'POS日志' } },
})
