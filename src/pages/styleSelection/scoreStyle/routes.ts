import { definePages } from '@/platform'

export default definePages('pages/Buyer/scoreDetail', {
  scoreDetail: { load: () => import('./ScorePage.vue'), style: { navigationBarTitleText: ['scoreStyle', '打分'] } },
})
