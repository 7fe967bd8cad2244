import { definePages } from '@/platform'

export default definePages('pages/inv/selectBatch', {
  selectBatch: { load: () => import('./SelectBatchPage.vue'), style: { navigationBarTitleText: '选择批次' } },
})
