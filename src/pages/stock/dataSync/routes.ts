import { definePages } from '@/platform'

export default definePages('pages/inv/dataSync', {
  dataSync: { load: () => import('./DataSyncPage.vue'), style: { navigationBarTitleText: ['dataSync', '数据同步'] } },
})
