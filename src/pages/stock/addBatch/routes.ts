import { definePages } from '@/platform'

export default definePages('pages/inv/addBatch', {
  addBatch: { load: () => import('./AddBatchPage.vue'), style: { navigationBarTitleText: '新增批次' } },
})
