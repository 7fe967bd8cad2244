/*
 * Declares the task square page, its component imported on demand.
 */
import { definePages } from '@/platform'

export default definePages('pages/Buyer/taskSquare', {
  taskSquare: { load: () => import('./TaskSquarePage.vue'), style: { navigationBarTitleText: '任务广场' } },
})
