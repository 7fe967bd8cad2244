import { definePages } from '@/platform'

export default definePages('pages/Buyer/scoredDetail', {
  scoredDetail: { load: () => import('./SkcPage.vue'), style: { navigationBarTitleText: ['style', '款式'] } },
})
