import { definePages } from '@/platform'

export default definePages('pages/Buyer/styleScore', {
  styleScore: { load: () => import('./ScoresPage.vue'), style: { navigationBarTitleText: ['styleScore', '图款打分'] } },
})
