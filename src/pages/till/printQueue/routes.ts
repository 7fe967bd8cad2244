import { definePages } from '@/platform'

export default definePages('pages/mobilePOS/printQueueStatus', {
  printQueueStatus: {
    load: () => import('./PrintQueuePage.vue'),
    style: { navigationBarTitleText: ['printQueue', '打印队列'] },
  },
})
