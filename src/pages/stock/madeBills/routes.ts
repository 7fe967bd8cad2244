import { definePages } from '@/platform'

export default definePages('pages/inv/longConnect', {
  longConnect: { load: () => import('./ResultPage.vue'), style: { navigationBarTitleText: ['madeBills', '生成结果'] } },
})
