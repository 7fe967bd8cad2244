import { definePages } from '@/platform'

export default definePages('pages/posPrintTemplate', {
  posPrintTemplate: { load: () => import('./PrintTemplatePage.vue'), style: { navigationBarTitleText: '打印模板' } },
})
