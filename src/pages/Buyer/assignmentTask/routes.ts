/*
 * Declares the task assignment page, its component imported on demand.
 */
import { definePages } from '@/platform'

export default definePages('pages/Buyer/assignmentTask', {
  index: { load: () => import('./AssignmentPage.vue'), style: { navigationBarTitleText: '分配任务' } },
})
