import { definePages } from '@/platform'

export default definePages('pages/Buyer/taskSquare', {
  taskSquare: {
    load: () => import('./TaskSquarePage.vue'),
    style: { navigationBarTitleText: ['taskSquare', '任务广场'] },
  },
})
