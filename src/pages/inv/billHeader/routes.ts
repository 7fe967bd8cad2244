import { definePages } from '@/platform'

export default definePages('pages/inv/billHeader', {
  billHeader: { load: () => import('./HeaderPage.vue'), style: { navigationBarTitleText: '更多信息' } },
})
