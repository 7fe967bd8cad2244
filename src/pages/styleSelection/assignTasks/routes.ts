import { definePages } from '@/platform'

export default definePages('pages/Buyer/assignmentTask', {
  index: { load: () => import('./AssignmentPage.vue'), style: { navigationBarTitleText: ['assignTasks', '分配任务'] } },
})
